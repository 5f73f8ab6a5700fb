import { countNonBlank } from "../../../shared/text.ts";
import type { Chapter } from "../../../shared/types/project.ts";
import { withBreak } from "../../../shared/work/brokenOff.ts";
import { hasPlan } from "../../../shared/work/chapterState.ts";
import { replaceableText, withDraft } from "../../../shared/work/keptTexts.ts";
import { wayToNewText } from "../../../shared/work/volumePlan.ts";
import { leaveArtifact } from "../artifacts.ts";
import { sendAsking } from "../askingStep.ts";
import { changeChapter, requireChapter } from "../chapters.ts";
import { buildDraftPrompt, cleanDraftText, MIN_DRAFT_WORDS } from "../draft.ts";
import { BusinessException } from "../errors.ts";
import { callLlm, shortfallOf } from "../modelCall.ts";
import { countChineseWords, locateChapter } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Writes the whole text of a chapter, in place of the text that it has. */
export const runChapterDraft: RunFunction = async (req, project, send, signal, asked) => {
  const { volume, chapter } = requireChapter(project, req.targetId);
  const replaceable = replaceableText(chapter, asked && locateChapter(asked, chapter.id)?.chapter);
  const otherWay = wayToNewText(project.kind, chapter);
  if (otherWay) throw new BusinessException(`${otherWay}。`);
  if (!hasPlan(chapter)) {
    throw new BusinessException("该章节缺少梗概与情节拍，请先执行卷内逐章提纲（volume-outline）。");
  }

  send("planning", 10, `装配三层记忆：${chapter.title}`);
  const prompt = buildDraftPrompt(project, volume, chapter, req.instruction);
  const onText = sendAsking(send, {
    stage: "generating",
    at: 20,
    until: 60,
    label: `正在撰写「${chapter.title}」`,
  });
  const answer = await callLlm(prompt, { signal, onText });
  const { text, cutOffNote, isRefused, trace } = answer;

  send("generating", 60, "清洗正文并统计字数");
  const content = cleanDraftText(text, project, chapter);
  const words = countChineseWords(content);
  if (words < MIN_DRAFT_WORDS) {
    const reason = cutOffNote || "模型可能未理解任务，请重试。";
    throw new BusinessException(`生成内容过短（${words} 字），${reason}`);
  }
  const wordCount = countNonBlank(content);

  send("generating", 68, "写回章节正文");
  const { patch, isInPlace } = await writeToProject(project.id, send, signal, (fresh) => {
    const standing = requireChapter(fresh, chapter.id).chapter;
    const draft = { content, wordCount };
    // What the model refused to finish takes no text's place.
    const { isInPlace, patch } = withDraft(standing, isRefused ? "" : replaceable, draft);
    const change: Partial<Chapter> = {
      ...patch,
      ...(cutOffNote && withBreak(standing, content)),
      ...((isInPlace || !isRefused) && { status: "drafted" }),
    };
    return { patch: changeChapter(fresh, chapter.id, () => change), isInPlace };
  });
  await leaveArtifact(project.id, {
    ...trace,
    kind: "chapter-draft",
    refId: chapter.id,
    content,
    meta: { wordCount },
  });
  const outcome = isInPlace
    ? "已保存为草稿。"
    : isRefused
      ? "原来的正文没有动，写出的这一段留在本章，可以随时换上。"
      : "你在此期间改过正文，改动后的正文没有动，新稿留在本章，可以随时换上。";
  const message = `「${chapter.title}」成稿 ${wordCount} 字，${outcome}`;
  return ok(req.kind, content, message, { patch, shortfall: shortfallOf(answer) });
};
