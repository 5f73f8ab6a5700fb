import type { Chapter, ContinuityEntry, Project } from "../../../shared/types/project.ts";
import { standingEntries } from "../../../shared/work/continuity.ts";
import { leaveArtifact } from "../artifacts.ts";
import { changeChapter, requireChapter } from "../chapters.ts";
import { BusinessException } from "../errors.ts";
import { asObj, type Json } from "../json.ts";
import { askForRecords } from "../jsonStep.ts";
import { LEDGER_WORD } from "../ledger.ts";
import { parseContinuity } from "../parsers.ts";
import { type ContinuityEntryDraft, toContinuityEntry } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Sums a chapter up and enters what it brings into the continuity ledger. */
export const runSummary: RunFunction = async (req, project, send, signal) => {
  const { chapter } = requireChapter(project, req.targetId);
  if (!chapter.content.trim()) throw new BusinessException("该章节尚无正文，无法生成摘要。");

  const { found, trace } = await askForRecords(
    {
      prompt: { kind: "summary", project, chapter, instruction: req.instruction },
      ready: `台账准备：${chapter.title}`,
      asking: "正在提取摘要与台账增量",
      askingAt: 25,
      reading: "合并台账",
      read: readSummary,
      unusable: "摘要解析失败，请重试。",
    },
    send,
    signal,
  );
  const { summary, entries } = found;

  send("generating", 68, "写回摘要与台账");
  const { patch } = await writeToProject(project.id, send, signal, (fresh) => {
    const added = entries
      .filter((entry) => !isKnown(fresh, chapter, entry))
      .map((entry) => toContinuityEntry(entry, chapter));
    return {
      patch: {
        ...changeChapter(fresh, chapter.id, () => ({ summary })),
        continuity: [...fresh.continuity, ...added],
      },
    };
  });
  await leaveArtifact(project.id, {
    ...trace,
    kind: "summary",
    refId: chapter.id,
    meta: { newEntries: entries.length },
  });

  const lines = [`摘要：${summary}`];
  if (entries.length > 0) lines.push("台账登记：");
  for (const { type, description } of entries)
    lines.push(`· [${LEDGER_WORD[type]}] ${description}`);
  const message = `摘要已保存；台账新增 ${entries.length} 条。`;
  return ok(req.kind, lines.join("\n"), message, { patch });
};

/** A state that returns in another chapter is news: others may have come in between. */
function isKnown(project: Project, chapter: Chapter, { type, description }: ContinuityEntryDraft) {
  return standingEntries(project).some(
    (entry) =>
      entry.description === description &&
      (type !== "state" || entry.type !== "state" || isOf(entry, chapter)),
  );
}

function isOf({ chapterId, chapterRef }: ContinuityEntry, { id, title }: Chapter): boolean {
  return chapterId ? chapterId === id : chapterRef === title;
}

function readSummary(reply: Json): { summary: string; entries: ContinuityEntryDraft[] } | null {
  const summary = asObj(reply)?.summary;
  if (typeof summary !== "string" || !summary) return null;
  return { summary, entries: parseContinuity(reply) };
}
