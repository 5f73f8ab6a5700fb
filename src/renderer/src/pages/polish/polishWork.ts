import { create } from "zustand";
import { drop, type KeptRule, leave, offer, takeBack } from "../../../../shared/keptRule.ts";
import { withoutDressing, withoutMarks } from "../../../../shared/withoutDressing.ts";
import { isChapterHeading } from "../../../../shared/work/chapterHeading.ts";
import type { ReplacedText } from "../../stores/projects/putIntoChapter.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import type { FieldWayBackProps } from "../../studio/FieldWayBack.tsx";
import { type StoredReply, wholeReply } from "../../studio/promptRun.ts";
import { type Filled, fill, wayBackTo } from "../../studio/replacedFields.ts";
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

/** What 清空 empties. */
type Desk = Pick<PolishWork, "source" | "result" | "earlier">;

interface PolishWork {
  source: string;
  /** The source of the newest run. */
  asked: string;
  emphases: readonly PolishOptionId[];
  /** Only shown, with its price. */
  model: string | null;
  result: PolishResult;
  /** Results that others took the place of, as they are offered. */
  earlier: readonly PolishResult[];
  /** What 清空 took away. */
  cleared: Filled<Desk>["replaced"];
  /** The session whose reply is the result: each is taken once. */
  takenFrom: string | null;
  /** Where the last result was put, and what stood there. */
  replaced: (ReplacedText & { where: string }) | null;
}

const NO_RESULT: PolishResult = { text: "", cutOff: false, made: "", standsFor: [] };
const EMPTY_DESK: Desk = { source: "", result: NO_RESULT, earlier: [] };

/** Outlives the page. */
export const usePolishWork = create<PolishWork>(() => ({
  ...EMPTY_DESK,
  asked: "",
  emphases: DEFAULT_POLISH_OPTIONS,
  model: null,
  cleared: null,
  takenFrom: null,
  replaced: null,
}));

const { setState } = usePolishWork;

export const typedPolish = saveTyped("polish", usePolishWork, (work) => {
  const { source, asked, result, earlier, cleared, takenFrom } = work;
  return textOn(work) || wayBackToDesk(work).replaced
    ? { earlier, cleared, source, asked, result, takenFrom }
    : {};
});

const RESULTS: KeptRule<PolishResult> = {
  isOwn: ({ text, made }) => text.trim() !== "" && text !== made,
  isSame: (a, b) => a.text.trim() === b.text.trim(),
};

export function changeSource(source: string): void {
  setState({ source });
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
    ...(text === "" && { earlier: leave(RESULTS, earlier, [result]) }),
  }));
}

/** A run's reply becomes the result, from then on the creator's to edit. */
export function takeReply(reply: StoredReply): void {
  const { cutOff, sessionId } = reply;
  setState(({ result, earlier, takenFrom, asked }) => {
    if (sessionId === takenFrom) return {};
    // A heading that the source hasn't would stand in the chapter twice.
    const isHeading = (line: string) => isChapterHeading(line);
    const text = withoutMarks(
      withoutDressing(wholeReply(reply), { source: asked, isHeading }),
      asked,
    );
    const standsFor = result.standsFor[0] === asked ? result.standsFor : [asked];
    return {
      result: { text, cutOff, made: text, standsFor },
      earlier: leave(RESULTS, earlier, [result].filter(RESULTS.isOwn)),
      takenFrom: sessionId,
    };
  });
}

export function wayBackToResult({ result, earlier }: Desk): FieldWayBackProps {
  const [first] = offer(RESULTS, earlier, (each) => RESULTS.isSame(each, result));
  const displaced = result.text.trim() ? [result] : [];
  return {
    replaced: first?.text,
    onTakeBack: () =>
      first && setState({ result: first, earlier: takeBack(RESULTS, earlier, first, displaced) }),
    onDismiss: () => first && setState({ earlier: drop(RESULTS, earlier, first) }),
  };
}

/** The chapter that the result was put into holds this text of it now. */
export function markPut(text: string, replaced: PolishWork["replaced"]): void {
  setState(({ result }) => ({
    result: { ...result, standsFor: [...result.standsFor, text] },
    replaced,
  }));
}

/** What it is known by. */
function textOn({ source = "", result = NO_RESULT, earlier = [] }: Partial<Desk>): string {
  const texts = [source, result.text, ...earlier.map(({ text }) => text)];
  return texts.find((text) => text.trim()) ?? "";
}

function deskOf({ source, result, earlier, cleared }: PolishWork): Filled<Desk> {
  return { fields: { source, result, earlier }, replaced: cleared, textOf: textOn };
}

const putDesk = ({ fields, replaced }: Filled<Desk>) => setState({ ...fields, cleared: replaced });

export const clearDesk = () => putDesk(fill(deskOf(usePolishWork.getState()), EMPTY_DESK));

/** To what 清空 took away. */
export const wayBackToDesk = (work: PolishWork) => wayBackTo(deskOf(work), putDesk);
