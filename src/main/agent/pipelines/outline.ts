import type { Volume } from "../../../shared/types/project.ts";
import { holdsText, isPlannedVolume } from "../../../shared/work/chapterState.ts";
import { leaveArtifacts } from "../artifacts.ts";
import { askInTurns } from "../jsonStep.ts";
import { parseOutline } from "../parsers.ts";
import { KIND_UNIT } from "../prompts/shared.ts";
import { uid, type VolumeDraft } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";
import { planInTurns } from "./planInTurns.ts";

const VOLUMES_AT_ONCE = 10;

/** Plans the volumes of the book. Volumes that exist keep their place and their chapters. */
export const runOutline: RunFunction = async (req, project, send, signal) => {
  const {
    found: drafts,
    traces,
    endedEarly,
  } = await askInTurns(
    {
      kind: "outline",
      ready: "大纲规划就绪",
      asking: "正在规划全书卷级大纲",
      askingAt: 20,
      reading: "解析大纲结构",
      unusable: "大纲解析失败（模型未返回可用的卷级结构），请重试或换个更强的模型。",
      next: planInTurns({
        whole: "全书",
        unit: KIND_UNIT[project.kind].volume,
        numbers: Array.from(
          { length: Math.max(1, project.target.volumes) },
          (_, place) => place + 1,
        ),
        atOnce: VOLUMES_AT_ONCE,
        promptAfter: (plans) => ({
          project: { ...project, volumes: volumesSoFar(project.volumes, plans) },
          instruction: req.instruction,
        }),
        read: parseOutline,
      }),
      isReplacing: project.volumes.some(isPlannedVolume),
    },
    send,
    signal,
  );

  send("generating", 68, "写回卷级大纲");
  const { patch } = await writeToProject(project.id, send, signal, (fresh) => ({
    patch: { volumes: withPlans(fresh.volumes, drafts) },
  }));
  const { volumes } = patch;
  await leaveArtifacts(project.id, traces, {
    kind: "outline",
    refId: project.id,
    meta: { volumeCount: volumes.length },
  });

  const text = volumes
    .map(({ title, premise }, index) => `第${index + 1}卷《${title}》：${premise}`)
    .join("\n\n");
  const shortfall =
    endedEarly &&
    `全书要 ${project.target.volumes} 卷，写到第 ${drafts.length} 卷停下了：${endedEarly}`;
  return ok(req.kind, text, `已生成 ${volumes.length} 卷大纲并写回作品。`, { patch, shortfall });
};

function withPlans(volumes: readonly Volume[], plans: readonly VolumeDraft[]): Volume[] {
  const planned = plans.map((plan, place) => ({
    ...(volumes[place] ?? { id: uid("vol_"), chapters: [] }),
    ...plan,
    order: place + 1,
  }));
  return [...planned, ...volumes.slice(plans.length)];
}

/** For the next part of a long plan: old plans that it takes the place of are left out. */
function volumesSoFar(volumes: readonly Volume[], plans: readonly VolumeDraft[]): Volume[] {
  return withPlans(volumes, plans).filter(
    ({ chapters }, place) => plans.length === 0 || place < plans.length || chapters.some(holdsText),
  );
}
