import { leaveArtifact } from "../artifacts.ts";
import { askForRecords } from "../jsonStep.ts";
import { parseOutline } from "../parsers.ts";
import { uid } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Plans the volumes of the book. Volumes that exist keep their place and their chapters. */
export const runOutline: RunFunction = async (req, project, send, signal) => {
  const { found: drafts, trace } = await askForRecords(
    {
      prompt: { kind: "outline", project, instruction: req.instruction },
      ready: "大纲规划就绪",
      asking: "正在规划全书卷级大纲",
      askingAt: 20,
      reading: "解析大纲结构",
      read: parseOutline,
      unusable: "大纲解析失败（模型未返回可用的卷级结构），请重试或换个更强的模型。",
    },
    send,
    signal,
  );

  send("generating", 68, "写回卷级大纲");
  const { patch } = await writeToProject(project.id, (fresh) => {
    const planned = drafts.map(({ title, premise }, index) => {
      const standing = fresh.volumes[index] ?? { id: uid("vol_"), chapters: [] };
      return { ...standing, title, order: index + 1, premise };
    });
    return { patch: { volumes: [...planned, ...fresh.volumes.slice(drafts.length)] } };
  });
  const { volumes } = patch;
  await leaveArtifact(project.id, {
    ...trace,
    kind: "outline",
    refId: project.id,
    meta: { volumeCount: volumes.length },
  });

  const text = volumes
    .map(({ title, premise }, index) => `第${index + 1}卷《${title}》：${premise}`)
    .join("\n\n");
  return ok(req.kind, text, `已生成 ${volumes.length} 卷大纲并写回作品。`, { patch });
};
