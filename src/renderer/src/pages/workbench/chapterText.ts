import type { Chapter } from "../../../../shared/types/project.ts";

/** The chapter open in the editor, with the text as it stands there. */
export interface ChapterText {
  /** As last stored; null while no chapter is open. */
  chapter: Chapter | null;
  draft: string;
  /** The draft holds changes that aren't saved. */
  dirty: boolean;
  /** Texts on their way to the core. */
  sending: readonly string[];
  /** When this chapter was last saved since it was opened. */
  lastSaved: string | null;
  /**
   * What happened underneath text that isn't saved: another text was stored, or the chapter was
   * taken out of the project.
   */
  rift: "changed" | "gone" | null;
  /** The creator's text that another one has taken the place of. */
  replaced: { text: string; by: string } | null;
}

export const NO_CHAPTER: ChapterText = {
  chapter: null,
  draft: "",
  dirty: false,
  sending: [],
  lastSaved: null,
  rift: null,
  replaced: null,
};

/** `earlier` is the text that the creator left in the chapter. */
export function opened(chapter: Chapter | null, earlier = ""): ChapterText {
  if (!chapter) return NO_CHAPTER;
  const { content } = chapter;
  return { ...NO_CHAPTER, chapter, draft: content, replaced: replacement(earlier, content) };
}

function replacement(text: string, by: string): ChapterText["replaced"] {
  return text.trim() && text !== by ? { text, by } : null;
}

export function typed(state: ChapterText, draft: string): ChapterText {
  return { ...state, draft, dirty: true };
}

/** The open chapter as the newest copy of the project holds it. */
export function reloaded(state: ChapterText, chapter: Chapter): ChapterText {
  const { content } = chapter;
  const next: ChapterText = { ...state, chapter, rift: state.rift === "gone" ? null : state.rift };
  if (content === state.chapter?.content) return next;
  if (!state.dirty) return { ...next, draft: content, replaced: textBefore(state, content) };
  const isOurs = content === state.draft || state.sending.includes(content);
  return { ...next, rift: isOurs ? null : "changed" };
}

/** Of several texts that came one after another, the one that the creator had before them all. */
function textBefore({ draft, replaced }: ChapterText, by: string): ChapterText["replaced"] {
  return replacement(replaced?.by === draft ? replaced.text : draft, by);
}

/** Which text stays when another one was stored under text that isn't saved. */
export type TextChoice = "typed" | "stored";

export function chosen(state: ChapterText, choice: TextChoice): ChapterText {
  const stored = state.chapter?.content ?? "";
  return choice === "typed"
    ? { ...state, replaced: replacement(stored, state.draft) }
    : { ...opened(state.chapter), replaced: textBefore(state, stored) };
}

/** The replaced text comes back, not yet saved; the other one can come back in its turn. */
export function takenBack(state: ChapterText): ChapterText {
  const { draft, replaced } = state;
  if (!replaced) return state;
  return { ...typed(state, replaced.text), replaced: { text: draft, by: replaced.text } };
}

/** The open chapter is no longer in the project. Text that isn't saved stays on the screen. */
export function removed(state: ChapterText): ChapterText {
  return state.dirty ? { ...state, rift: "gone" } : NO_CHAPTER;
}

export function sent(state: ChapterText): ChapterText {
  return { ...state, sending: [...state.sending, state.draft], rift: null };
}

/** `savedAt` is null for a save that failed. */
export function answered(
  state: ChapterText,
  chapterId: string,
  text: string,
  savedAt: string | null,
): ChapterText {
  if (state.chapter?.id !== chapterId) return state;
  const place = state.sending.indexOf(text);
  const next = { ...state, sending: state.sending.filter((_, index) => index !== place) };
  if (savedAt === null || state.draft !== text) return next;
  return { ...next, dirty: false, lastSaved: savedAt };
}
