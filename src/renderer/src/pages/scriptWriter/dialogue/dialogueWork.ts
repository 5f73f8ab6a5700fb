import { keptByWork } from "../../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";
import type { KeptReply } from "../../../studio/promptRun.ts";
import type { TypedText } from "../scriptTexts.ts";
import { cleanDialogueRewrite } from "./cleanDialogueRewrite.ts";
import { DIALOGUE_OPTIONS, type DialogueOptionId } from "./dialoguePrompt.ts";
import { findPassage, type TextSelection } from "./passage.ts";

/** A passage in the text as that stood when it was last seen there. */
export interface Place {
  text: string;
  passage: TextSelection;
}

interface DialogueWork {
  options: readonly DialogueOptionId[];
  speaker: string;
  rewrite: string;
  cutOff: boolean;
  /** The rewrite was worked on, and is nowhere else yet. */
  isTyped: boolean;
  /** What the rewrite was made of; null for one that was typed. */
  place: Place | null;
  /** What the last run was given. */
  asked: Place | null;
  /** The rewrite that the editor's next undo brings back, with where it belongs. */
  before: Pick<DialogueWork, "rewrite" | "place" | "cutOff"> | null;
  /** The session whose reply is the rewrite: each is taken once. */
  takenFrom: string | null;
  /** The text before the last rewrite was applied, and where that belonged. */
  backup: { text: string; place: Place | null } | null;
  /** The text on the left began as the chapter's own: only then may it take the chapter's place. */
  loadedFromChapter: boolean;
}

const NOTHING_DONE: DialogueWork = {
  options: DIALOGUE_OPTIONS.map(({ id }) => id),
  speaker: "",
  rewrite: "",
  cutOff: false,
  isTyped: false,
  place: null,
  asked: null,
  before: null,
  takenFrom: null,
  backup: null,
  loadedFromChapter: false,
};

/** By the panel's key. */
const useWorks = keptByWork<DialogueWork>();
const { getState: works, setState } = useWorks;

const workOf = (key: string) => works()[key] ?? NOTHING_DONE;

export const useDialogueWork = (key: string): DialogueWork =>
  useWorks((all) => all[key]) ?? NOTHING_DONE;

export function changeWork(key: string, fields: Partial<DialogueWork>): void {
  setState({ [key]: { ...workOf(key), ...fields } });
}

/** The last chosen one stays. */
export function toggleOption(key: string, id: DialogueOptionId): void {
  const { options } = workOf(key);
  const others = options.filter((each) => each !== id);
  const next = others.length < options.length ? others : [...options, id];
  if (next.length > 0) changeWork(key, { options: next });
}

/** A run's reply becomes the rewrite, from then on the creator's to edit. */
export function takeReply(key: string, { text, cutOff, sessionId }: KeptReply): void {
  const { takenFrom, asked, ...before } = workOf(key);
  if (takenFrom === sessionId) return;
  const reply = { rewrite: cleanDialogueRewrite(text), cutOff, isTyped: false, place: asked };
  changeWork(key, { ...reply, takenFrom: sessionId, before: rewriteOf(before) });
}

const rewriteOf = ({ rewrite, place, cutOff }: NonNullable<DialogueWork["before"]>) => ({
  rewrite,
  place,
  cutOff,
});

/** One begun anew belongs nowhere yet. */
export function typeRewrite(key: string, rewrite: string): void {
  const { before, ...now } = workOf(key);
  if (rewrite && rewrite === before?.rewrite) {
    changeWork(key, { ...before, isTyped: true, before: rewriteOf(now) });
    return;
  }
  const isAnew = rewrite.trim() === "";
  changeWork(key, { rewrite, isTyped: true, ...(isAnew && { place: null, cutOff: false }) });
}

/** One that has gone is looked for again where it was last seen: it may come back. */
function seenIn(text: string, place: Place | null): Place | null {
  const passage = place && findPassage(place.text, place.passage, text);
  return passage ? { text, passage } : place;
}

/** Keeps to the passages while the text around them changes. */
export function followText(key: string, text: string): void {
  const { place, asked, backup } = workOf(key);
  const isTakenBack = backup?.text === text;
  changeWork(key, {
    place: isTakenBack ? backup.place : seenIn(text, place),
    asked: seenIn(text, asked),
  });
}

const typedWorks = (all: Record<string, DialogueWork>) =>
  Object.entries(all).filter(([, { isTyped, rewrite }]) => isTyped && rewrite.trim());

const typedIn = (all: Record<string, DialogueWork>): TypedText[] =>
  typedWorks(all).map(([key, { rewrite }]) => ({
    key,
    text: rewrite,
    drop: () => changeWork(key, { isTyped: false }),
  }));

export const useTypedRewrites = (): TypedText[] => typedIn(useWorks());

/**
 * Also one that nobody touched: it was paid for, and the run's reply is taken once. One that is still to
 * come has to find its place.
 */
export const keptRewrites = keepTyped(
  "rewrites",
  useWorks,
  (all) =>
    Object.fromEntries(
      Object.entries(all).filter(([, { rewrite, asked }]) => rewrite.trim() || asked),
    ),
  NOTHING_DONE,
);
