import { readNumber } from "../../../shared/chineseNumbers.ts";
import type { ReplyLine } from "../../../shared/replyLabels.ts";
import { withoutBrackets } from "../../../shared/text.ts";

/**
 * Reads a heading of a model's reply by the first form that fits its text, which has the number and the title as its
 * groups, else by its list number. The number is NaN when it can't be read.
 */
export function readNumberedHeading(
  { number, text }: Pick<ReplyLine, "number" | "text">,
  forms: readonly RegExp[],
): { index: number; title: string } | null {
  const form = forms.find((each) => each.test(text));
  const [, counted = "", title = ""] = form?.exec(text) ?? ["", number, text];
  if (!counted) return null;
  return { index: readNumber(counted), title: titleBehind(title) };
}

/** The title in "】—— 潮信", "：《潮信》" or "：潮信】". */
export function titleBehind(number: string): string {
  const title = number.replace(/^([^【]*)】/, "$1").replace(/^[\s·.、:：|｜\]—-]+/, "");
  return withoutBrackets(title);
}
