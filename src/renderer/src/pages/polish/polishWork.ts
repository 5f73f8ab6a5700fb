import { create } from "zustand";
import { withoutDressing, withoutMarks } from "../../../../shared/withoutDressing.ts";
import { isChapterHeading } from "../../../../shared/work/chapterHeading.ts";
import type { ReplacedText } from "../../stores/projects/putIntoChapter.ts";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
import type { KeptReply } from "../../studio/promptRun.ts";
import { DEFAULT_POLISH_OPTIONS, type PolishOptionId } from "./polishPrompt.ts";

export interface PolishResult {
  /** As the creator has it by now. */
  text: string;
  cutOff: boolean;
  /** As the model wrote it. */
  made: string;
  /** What stands in a chapter in its place: its source, then itself as it was put there. */
  standsFor: readonly string[];
}

type Texts = Pick<PolishWork, "source" | "result" | "earlier">;

interface PolishWork {
  source: string;
  /** The source of the newest run. */
  asked: string;
  emphases: readonly PolishOptionId[];
  /** Only shown, with its price. */
  model: string | null;
  result: PolishResult;
  /** Earlier results that the creator had worked on; the last one first. */
  earlier: readonly PolishResult[];
  /** What the last 清空 took away, until there is a new text. */
  cleared: Texts | null;
  /** The session whose reply is the result: each is taken once. */
  takenFrom: string | null;
  /** Where the last result was put, and what stood there. */
  replaced: (ReplacedText & { where: string }) | null;
}

const NO_RESULT: PolishResult = { text: "", cutOff: false, made: "", standsFor: [] };

/** Outlives the page. */
export const usePolishWork = create<PolishWork>(() => ({
  source: "",
  asked: "",
  emphases: DEFAULT_POLISH_OPTIONS,
  model: null,
  result: NO_RESULT,
  earlier: [],
  cleared: null,
  takenFrom: null,
  replaced: null,
}));

const { setState } = usePolishWork;

export const keptPolish = keepTyped(
  "polish",
  usePolishWork,
  (work) => {
    const { source, asked, result, earlier, cleared, takenFrom } = work;
    const hasText = [source, result.text].some((text) => text.trim()) || earlier.length > 0;
    return hasText || cleared ? { source, asked, result, earlier, cleared, takenFrom } : {};
  },
  { cleared: { source: "", result: NO_RESULT, earlier: [] } },
);

export function changeSource(source: string): void {
  setState({ source, cleared: null });
}

export function toggleEmphasis(id: PolishOptionId): void {
  setState(({ emphases }) => ({
    emphases: emphases.includes(id) ? emphases.filter((each) => each !== id) : [...emphases, id],
  }));
}

export function editResult(text: string): void {
  setState(({ result, earlier }) => ({
    result: { ...result, text },
    // Its field goes with the last letter, and the field's own way back with it.
    ...(text === "" && { earlier: [result, ...earlier] }),
  }));
}

/** A run's reply becomes the result, from then on the creator's to edit. */
export function takeReply({
  text: reply,
  cutOff,
  sessionId,
}: Pick<KeptReply, "text" | "cutOff" | "sessionId">): void {
  setState(({ result, earlier, takenFrom, asked }) => {
    if (sessionId === takenFrom) return {};
    // A heading that the source hasn't would stand in the chapter twice.
    const isHeading = (line: string) => isChapterHeading(line);
    const text = withoutMarks(withoutDressing(reply, { given: asked, isHeading }), asked);
    const standsFor = result.standsFor[0] === asked ? result.standsFor : [asked];
    return {
      result: { text, cutOff, made: text, standsFor },
      earlier: isEdited(result) ? [result, ...earlier] : earlier,
      takenFrom: sessionId,
    };
  });
}

/** The present one goes to the end of the line: none is lost. */
export function takeEarlier(): void {
  setState(({ result, earlier: [next, ...others] }) => {
    if (!next) return {};
    return { result: next, earlier: result.text ? [...others, result] : others };
  });
}

/** Gives up the one that would come next. */
export function dropEarlier(): void {
  setState(({ earlier }) => ({ earlier: earlier.slice(1) }));
}

/** The chapter that the result was put into holds this text of it now. */
export function markPut(text: string, replaced: PolishWork["replaced"]): void {
  setState(({ result }) => ({
    result: { ...result, standsFor: [...result.standsFor, text] },
    replaced,
  }));
}

export function clearTexts(): void {
  setState(({ source, result, earlier }) => ({
    source: "",
    result: NO_RESULT,
    earlier: [],
    cleared: { source, result, earlier },
  }));
}

export function takeClearedBack(): void {
  setState(({ cleared }) => ({ ...cleared, cleared: null }));
}

function isEdited({ text, made }: PolishResult): boolean {
  return text.trim() !== "" && text !== made;
}
