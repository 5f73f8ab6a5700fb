import type { CharacterRole } from "../../../shared/types/project.ts";
import { leaveArtifacts } from "../artifacts.ts";
import { parseCharacters } from "../parsers.ts";
import { ROLE_LABEL } from "../prompts/shared.ts";
import { toCharacterCard } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";
import { findInWork } from "./findInWork.ts";
import { mergeRecords } from "./mergeRecords.ts";

export const runCharacters: RunFunction = async (req, project, send, signal) => {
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
      things: "人物",
      known: project.characters.map(({ name }) => name),
      nameOf: ({ name }) => name,
      ready: "角色抽取就绪",
      asking: "正在提取角色卡",
      askingAt: 20,
      reading: "解析角色卡",
      read: parseCharacters,
      unusable: "角色卡解析失败（模型未返回可用结构），请重试。",
    },
    send,
    signal,
  );

  send("generating", 68, "写回角色卡");
  const { patch, written, skipped } = await writeToProject(project.id, send, signal, (fresh) => {
    const { records, ...counts } = mergeRecords({
      now: fresh.characters,
      atStart: project.characters,
      made: drafts.map(toCharacterCard),
      nameOf: (card) => card.name,
      overwrite,
    });
    return { patch: { characters: records }, ...counts };
  });
  onStored();
  await leaveArtifacts(project.id, traces, {
    kind: "characters",
    refId: project.id,
    meta: { generated: drafts.length, skippedDuplicate: skipped },
  });

  const text = patch.characters
    .map(
      ({ name, role, profile }) =>
        `· ${name}[${ROLE_LABEL[role as CharacterRole] ?? role}]：${profile}`,
    )
    .join("\n");
  const note = !overwrite && skipped > 0 ? `（跳过 ${skipped} 个同名已有角色）` : "";
  const isOld = written === 0 && patch.characters.length > 0;
  const wayToNew = isOld ? "要重写谁的卡，请先到「ridu」的「设定」里删除它。" : "";
  const message = `已写入 ${written} 张角色卡${note}。${wayToNew}`;
  return ok(req.kind, text, message, { patch, shortfall });
};
