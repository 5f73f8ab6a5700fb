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
}

export const NO_CHAPTER: ChapterText = {
  chapter: null,
  draft: "",
  dirty: false,
  sending: [],
  lastSaved: null,
  rift: null,
};

export function opened(chapter: Chapter | null): ChapterText {
  return chapter ? { ...NO_CHAPTER, chapter, draft: chapter.content } : NO_CHAPTER;
}

export function typed(state: ChapterText, draft: string): ChapterText {
  return { ...state, draft, dirty: true };
}

/** The open chapter as the newest copy of the project holds it. */
export function reloaded(state: ChapterText, chapter: Chapter): ChapterText {
  const { content } = chapter;
  const next: ChapterText = { ...state, chapter, rift: state.rift === "gone" ? null : state.rift };
  if (content === state.chapter?.content) return next;
  if (!state.dirty) return { ...next, draft: content };
  const isOurs = content === state.draft || state.sending.includes(content);
  return { ...next, rift: isOurs ? null : "changed" };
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
