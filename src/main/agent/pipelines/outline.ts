import type { Volume } from "../../../shared/types/project.ts";
import { holdsText } from "../../../shared/work/chapterState.ts";
import { missingVolumes, wantedVolumes } from "../../../shared/work/volumePlan.ts";
import { runState } from "../../base/runState.ts";
import { leaveArtifacts } from "../artifacts.ts";
import { parseOutline } from "../parsers.ts";
import { KIND_UNIT } from "../prompts/shared.ts";
import { uid, type VolumeDraft } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";
import { planInTurns } from "./planInTurns.ts";

const VOLUMES_AT_ONCE = 10;

const waiting = runState(() => new Map<string, readonly VolumeDraft[]>());

/** Plans the volumes of the book. Volumes that exist keep their place and their chapters. */
export const runOutline: RunFunction = async (req, project, send, signal) => {
  const { volumes } = project;
  const missing = missingVolumes(volumes, project.target);
  const target = { ...project.target, volumes: wantedVolumes(volumes, project.target) };
  const all = Array.from({ length: target.volumes }, (_, place) => place + 1);
  const isFilling = req.resume && !req.overwrite && missing.length > 0;
  const open = isFilling ? missing : all;
  const {
    found: plans,
    traces,
    endedEarly,
    isWaiting,
    onStored,
  } = await planInTurns(
    {
      kind: "outline",
      ready: "大纲规划就绪",
      asking: "正在规划全书卷级大纲",
      askingAt: 20,
      reading: "解析大纲结构",
      unusable: "大纲解析失败（模型未返回可用的卷级结构），请重试或换个更强的模型。",
      whole: "全书",
      unit: KIND_UNIT[project.kind].volume,
      numbers: open,
      standing: all.filter((number) => !open.includes(number)),
      atOnce: VOLUMES_AT_ONCE,
      promptAfter: (plans) => ({
        project: { ...project, target, volumes: volumesSoFar(volumes, open, plans) },
        instruction: req.instruction,
      }),
      read: parseOutline,
      isReplacing: missing.length < open.length,
      waiting: waiting(),
    },
    req,
    send,
    signal,
  );

  send("generating", 68, "写回卷级大纲");
  const written = isWaiting
    ? null
    : await writeToProject(project.id, send, signal, (fresh) => ({
        patch: { volumes: withPlans(fresh.volumes, open, plans) },
      }));
  if (written) onStored();
  await leaveArtifacts(project.id, traces, {
    kind: "outline",
    refId: project.id,
    meta: { volumeCount: plans.length },
  });

  const text = plans
    .map(({ title, premise }, index) => `第${open[index] ?? index + 1}卷《${title}》：${premise}`)
    .join("\n\n");
  const message = written ? `已生成 ${plans.length} 卷大纲并写回作品。` : "原来的全书大纲没有动。";
  const shortfall =
    endedEarly &&
    `全书要 ${target.volumes} 卷，写到第 ${open[plans.length - 1]} 卷停下了：${endedEarly}`;
  return ok(req.kind, text, message, { patch: written?.patch, shortfall });
};

/** Each plan in the place that it was made for; one more than asked for follows. */
function withPlans(
  volumes: readonly Volume[],
  open: readonly number[],
  plans: readonly VolumeDraft[],
): Volume[] {
  const planned = [...volumes];
  for (const [index, plan] of plans.entries()) {
    // Volumes may have been deleted meanwhile.
    const place = Math.min((open[index] ?? index + 1) - 1, planned.length);
    const volume = planned[place] ?? { id: uid("vol_"), chapters: [] };
    planned[place] = { ...volume, ...plan, order: place + 1 };
  }
  return planned;
}

/** For the next part of a long plan: old plans that it takes the place of are left out. */
function volumesSoFar(
  volumes: readonly Volume[],
  open: readonly number[],
  plans: readonly VolumeDraft[],
): Volume[] {
  const old = plans.length > 0 ? open.slice(plans.length) : [];
  return withPlans(volumes, open, plans).filter(
    ({ chapters }, place) => !old.includes(place + 1) || chapters.some(holdsText),
  );
}
