import { create } from "zustand";
import type { ReplacedText } from "../../stores/projects/putIntoChapter.ts";
import type { KeptReply } from "../../studio/promptRun.ts";
import { DEFAULT_POLISH_OPTIONS, type PolishOptionId } from "../novel/polishPrompt.ts";

export interface PolishResult {
  /** As the creator has it by now. */
  text: string;
  cutOff: boolean;
  /** As the model wrote it. */
  made: string;
}

interface PolishWork {
  source: string;
  emphases: readonly PolishOptionId[];
  /** Only shown, with its price. */
  model: string | null;
  result: PolishResult;
  /** The earlier result, when the creator had worked on it. */
  earlier: PolishResult | null;
  /** The session whose reply is the result: each is taken once. */
  takenFrom: string | null;
  /** Where the last result was put, and what stood there. */
  replaced: (ReplacedText & { where: string }) | null;
}

const NO_RESULT: PolishResult = { text: "", cutOff: false, made: "" };

/** Outlives the page. */
export const usePolishWork = create<PolishWork>(() => ({
  source: "",
  emphases: DEFAULT_POLISH_OPTIONS,
  model: null,
  result: NO_RESULT,
  earlier: null,
  takenFrom: null,
  replaced: null,
}));

const { setState } = usePolishWork;

export function toggleEmphasis(id: PolishOptionId): void {
  setState(({ emphases }) => ({
    emphases: emphases.includes(id) ? emphases.filter((each) => each !== id) : [...emphases, id],
  }));
}

export function editResult(text: string): void {
  setState(({ result }) => ({ result: { ...result, text } }));
}

/** A run's reply becomes the result, from then on the creator's to edit. */
export function takeReply({ text, cutOff, sessionId }: KeptReply): void {
  setState(({ result, earlier, takenFrom }) => {
    if (sessionId === takenFrom) return {};
    return {
      result: { text, cutOff, made: text },
      earlier: isEdited(result) ? result : earlier,
      takenFrom: sessionId,
    };
  });
}

/** The two change places: neither is lost. */
export function takeEarlier(): void {
  setState(({ result, earlier }) => (earlier ? { result: earlier, earlier: result } : {}));
}

export function clearTexts(): void {
  setState({ source: "", result: NO_RESULT, earlier: null });
}

function isEdited({ text, made }: PolishResult): boolean {
  return text.trim() !== "" && text !== made;
}
