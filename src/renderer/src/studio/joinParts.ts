import { isClosing, isGreeting } from "../../../shared/smallTalk.ts";
import { linesOf } from "../../../shared/text.ts";
import { withoutDressing } from "../../../shared/withoutDressing.ts";

/** Asks a model that was cut off for the rest. */
export const GO_ON =
  "你的上一条回复还没写完就到了长度上限。请从中断的那个字接着往下写，直到全部写完：不要重复已经写过的内容，不要重新开头，也不要解释。";

/** Models go back to the beginning of a sentence or of a line; fewer characters in common are chance. */
const LEAST_REPEATED = 6;
const MOST_REPEATED = 2000;
/** A part that begins like the whole begins anew. */
const SAME_BEGINNING = 40;

/** What a line may begin with that never goes on in the middle of another one. */
const NEW_LINE = /^(?:[#|>【]|[-*•]\s|\d+[.、]|[^\s，。：:]{1,10}[：:])/;
const LINE_MAY_END = /[。！？!?…；”」』）】|]$/;

/** A reply with what the model wrote when it was asked to go on. */
export function joinParts(before: string, next: string, prompt: string): string {
  const [gap = ""] = /^\s*/.exec(next) ?? [];
  const isSaid = (line: string) => line.trim() && !isGreeting(line) && !isClosing(line);
  if (!linesOf(next).some(isSaid)) return before;
  if (!before) return next;
  // Its end may be in the middle of a line that goes on.
  const ending = next.slice(next.trimEnd().length);
  const text = withoutDressing(next, { given: prompt }) + ending;
  const more = text.trimStart();
  const beginning = withoutDressing(before, { given: prompt }).trimStart().slice(0, SAME_BEGINNING);
  if (more.startsWith(beginning)) return text;

  const written = before.trimEnd();
  const repeated = repeatedLength(written, more);
  if (repeated > 0) return written + more.slice(repeated);
  const isNewLine = !/\s$/.test(before + gap) && LINE_MAY_END.test(before) && NEW_LINE.test(more);
  return before + (isNewLine ? "\n" : gap) + more;
}

/** How much of the beginning of `more` stands at the end of `written`. */
function repeatedLength(written: string, more: string): number {
  const lastLine = written.length - written.lastIndexOf("\n") - 1;
  for (let length = Math.min(MOST_REPEATED, written.length, more.length); length > 1; length -= 1) {
    const isEnough = length >= LEAST_REPEATED || length === lastLine;
    if (isEnough && written.endsWith(more.slice(0, length))) return length;
  }
  return 0;
}
