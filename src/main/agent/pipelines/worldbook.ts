import { leaveArtifacts } from "../artifacts.ts";
import { parseWorldbook } from "../parsers.ts";
import { toWorldbookEntry } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";
import { findInWork } from "./findInWork.ts";
import { mergeRecords } from "./mergeRecords.ts";

export const runWorldbook: RunFunction = async (req, project, send, signal) => {
  const {
    found: drafts,
    traces,
    overwrite,
    shortfall,
    onStored,
  } = await findInWork(
    {
      req,
      project,
      things: "词条",
      known: project.worldbook.map(({ key }) => key),
      nameOf: ({ key }) => key,
      ready: "世界观词条抽取就绪",
      asking: "正在提取世界观词条",
      askingAt: 20,
      reading: "解析词条",
      read: parseWorldbook,
      unusable: "世界观词条解析失败，请重试。",
    },
    send,
    signal,
  );

  send("generating", 68, "写回世界观");
  const { patch, written, skipped } = await writeToProject(project.id, send, signal, (fresh) => {
    const { records, ...counts } = mergeRecords({
      now: fresh.worldbook,
      atStart: project.worldbook,
      made: drafts.map(toWorldbookEntry),
      nameOf: (entry) => entry.key,
      overwrite,
    });
    return { patch: { worldbook: records }, ...counts };
  });
  onStored();
  await leaveArtifacts(project.id, traces, {
    // Artifacts have no kind of their own for the worldbook.
    kind: "characters",
    refId: project.id,
    meta: { generated: drafts.length, kind: "worldbook", skippedDuplicate: skipped },
  });

  const text = patch.worldbook.map(({ key, content }) => `· ${key}：${content}`).join("\n");
  return ok(req.kind, text, `已写入 ${written} 条世界观词条。`, { patch, shortfall });
};
