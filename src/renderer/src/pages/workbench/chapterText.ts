import type { Chapter } from "../../../../shared/types/project.ts";

/** The chapter open in the editor, with the text as it stands there. */
export interface ChapterText {
  /** As last stored; null while no chapter is open. Its first kept text can be taken back. */
  chapter: Chapter | null;
  /** The text on the screen. */
  draft: string;
  /** The draft holds changes that aren't saved. */
  dirty: boolean;
  /** The stored text that the draft was typed over: another may have been stored since. */
  over: string;
  /** When this chapter was last saved since it was opened, by hand or by itself. */
  lastSaved: string | null;
  /** The last save failed: what is typed lives only on the screen. */
  saveFailed: boolean;
}

export const NO_CHAPTER: ChapterText = {
  chapter: null,
  draft: "",
  dirty: false,
  over: "",
  lastSaved: null,
  saveFailed: false,
};

export function opened(chapter: Chapter): ChapterText {
  return { ...NO_CHAPTER, chapter, draft: chapter.content, over: chapter.content };
}

export function typed(state: ChapterText, draft: string): ChapterText {
  return { ...state, draft, dirty: true };
}

/** The open chapter as the newest copy of the project holds it; typed text stays on the screen. */
export function reloaded(state: ChapterText, chapter: Chapter): ChapterText {
  if (state.dirty) return { ...state, chapter };
  return { ...state, chapter, draft: chapter.content, over: chapter.content };
}

/** The open chapter is no longer in the project; a save of typed text brings it back. */
export function removed(state: ChapterText): ChapterText {
  return state.dirty ? state : NO_CHAPTER;
}

/** `text` is stored now. */
export function saved(state: ChapterText, text: string): ChapterText {
  const lastSaved = new Date().toISOString();
  return { ...state, over: text, dirty: state.draft !== text, lastSaved, saveFailed: false };
}
