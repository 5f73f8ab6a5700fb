import { fingerprint } from "../fingerprint.ts";
import { drop, type KeptRule, leave, takeBack } from "../keptRule.ts";
import { applyPatch } from "../patch.ts";
import { randomCharacters } from "../randomCharacters.ts";
import { countNonBlank, sharedEnds } from "../text.ts";
import type { Chapter, KeptText, PutText, TypedText } from "../types/project.ts";
import { withBreak } from "./brokenOff.ts";
import { isOnlyPlanned } from "./chapterState.ts";

// Whoever puts another text into a chapter does it through here: the one that stood there is kept
// with the chapter, in the same write, until the creator takes it back or gives it up.

type Text = Pick<Chapter, "content" | "wordCount">;

const RULE: KeptRule<KeptText> = {
  isOwn: ({ author }) => author === "person",
  isWaiting: ({ reason }) => reason === "waiting",
  isSame: (a, b) => a.text === b.text,
};

/** Shorter texts are still being tried out; deleting one of them needs no way back. */
const WORTH_KEEPING = 30;

/** The chapter after a save of typed text. It always gets its place: the creator sees it there. */
export function withTyped(chapter: Chapter, { text, over }: TypedText): Chapter {
  const { content } = chapter;
  const author = authorOf(chapter);
  const isUnseen = content !== over;
  const reason = isUnseen && author === "model" ? "waiting" : isUnseen ? "replaced" : "shortened";
  const isWorthIt = isUnseen || losesMost(content, text);
  return {
    ...chapter,
    ...textOf(text),
    keptTexts: keptAfter(text, isWorthIt ? [keep(content, author, reason)] : [], chapter.keptTexts),
  };
}

/** The chapter after a change by any other page; a text among it takes the present one's place. */
export function withPatch(chapter: Chapter, patch: Partial<Chapter>): Chapter {
  const changed = applyPatch(chapter, patch);
  const { content } = chapter;
  if (typeof patch.content !== "string") return changed;
  const isRewritten = sharedLength(content, patch.content) < content.length / 2;
  const replaced = isRewritten ? [replacedIn(chapter)] : [];
  return {
    ...changed,
    ...textOf(patch.content),
    keptTexts: keptAfter(patch.content, replaced, chapter.keptTexts),
  };
}

/** The chapter after the creator put a made text into it. */
export function withPut(chapter: Chapter, { text, isDraft, brokenOff }: PutText): Chapter {
  const { content, keptTexts } = chapter;
  const status = isDraft && isOnlyPlanned(chapter) ? "drafted" : chapter.status;
  if (content === text) return { ...chapter, status };
  return {
    ...chapter,
    ...textOf(text),
    ...(brokenOff && withBreak(chapter, brokenOff)),
    status,
    // The old text stays even where the new one holds it whole: only it undoes the change.
    keptTexts: keptAfter("", [replacedIn(chapter)], keptTexts?.filter(isMissingIn(text))),
  };
}

/**
 * The text that a run may replace. `chapter` is the one that it writes from, `asked` the same when the
 * creator asked for the run: what he typed since, while other runs came first, is his.
 */
export function replaceableText(chapter: Chapter, asked: Chapter | null | undefined): string {
  return authorOf(chapter) === "model" ? chapter.content : (asked?.content ?? "");
}

/** What a run changes in the chapter. Another text than the replaceable one stays; the run's waits beside it. */
export function withDraft(
  chapter: Chapter,
  replaceable: string,
  draft: Text,
): { isInPlace: boolean; patch: Partial<Chapter> } {
  const { content, keptTexts } = chapter;
  if (content.trim() && content !== replaceable) {
    const waiting = keep(draft.content, "model", "waiting");
    return { isInPlace: false, patch: { keptTexts: keptAfter(content, [waiting], keptTexts) } };
  }
  return {
    isInPlace: true,
    patch: {
      ...draft,
      generated: fingerprint(draft.content),
      keptTexts: keptAfter("", [replacedIn(chapter)], keptTexts),
    },
  };
}

/** Puts a kept text back; the one that it replaces is offered after all the others. */
export function withKeptBack(chapter: Chapter, keptId: string): Chapter {
  const { keptTexts = [] } = chapter;
  const wanted = keptTexts.find(({ id }) => id === keptId);
  if (!wanted) throw new Error("换下的那一份正文已经不在了。");
  const displaced = [replacedIn(chapter)].filter(isMissingIn(""));
  return {
    ...chapter,
    ...textOf(wanted.text),
    generated: wanted.author === "model" ? fingerprint(wanted.text) : undefined,
    keptTexts: someOf(takeBack(RULE, keptTexts, wanted, displaced)),
  };
}

export function withoutKept(chapter: Chapter, keptId: string): Chapter {
  const { keptTexts = [] } = chapter;
  const unwanted = keptTexts.find(({ id }) => id === keptId);
  return unwanted ? { ...chapter, keptTexts: someOf(drop(RULE, keptTexts, unwanted)) } : chapter;
}

function textOf(content: string): Text {
  return { content, wordCount: countNonBlank(content) };
}

function keep(text: string, author: KeptText["author"], reason: KeptText["reason"]): KeptText {
  return { id: randomCharacters(10), text, author, reason };
}

const replacedIn = (chapter: Chapter) => keep(chapter.content, authorOf(chapter), "replaced");

/** What a person's present text holds whole needs no way back; a model's may go again without one. */
const isMissingIn =
  (present: string) =>
  ({ text }: KeptText) =>
    text.trim() !== "" && !isWithin(text, present);

function keptAfter(present: string, leaving: readonly KeptText[], kept: readonly KeptText[] = []) {
  const isMissing = isMissingIn(present);
  return someOf(leave(RULE, kept.filter(isMissing), leaving.filter(isMissing)));
}

const someOf = (texts: readonly KeptText[]) => (texts.length > 0 ? [...texts] : undefined);

/** By the text itself: whoever changes it, on whatever way, makes it a person's. */
export function authorOf({
  content,
  generated,
}: Pick<Chapter, "content" | "generated">): KeptText["author"] {
  return generated !== undefined && generated === fingerprint(content) ? "model" : "person";
}

/** Whether the longer text is the other one with something put in at a single place. */
export function isWithin(text: string, longer: string): boolean {
  return sharedLength(text, longer) >= text.length;
}

function losesMost(before: string, after: string): boolean {
  const most = before.length / 2;
  if (countNonBlank(before) < WORTH_KEEPING || sharedLength(before, after) >= most) return false;
  const pairsOf = (text: string) =>
    Array.from({ length: text.length }, (_, at) => text.slice(at, at + 2));
  const staying = new Set(pairsOf(after));
  return pairsOf(before).filter((pair) => staying.has(pair)).length < most;
}

function sharedLength(a: string, b: string): number {
  const { start, end } = sharedEnds(a, b);
  return start + end;
}
