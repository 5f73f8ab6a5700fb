import { readNumber } from "../../../shared/chineseNumbers.ts";
import type { ReplyLine } from "../../../shared/replyLabels.ts";
import { withoutBrackets } from "../../../shared/text.ts";

export interface NumberedHeading {
  /** NaN when it can't be read. */
  index: number;
  title: string;
}

/** "方案二 · 潮信": the form has the number and what stands behind it as its groups. */
export function readNamedHeading(text: string, form: RegExp): NumberedHeading | null {
  const [, number, behind = ""] = form.exec(text) ?? [];
  return number ? headingOf(number, behind) : null;
}

/** "## 2. 潮信", "## 二、潮信" and "## 2：潮信" */
export function readCountedHeading({ depth, number, text }: ReplyLine): NumberedHeading | null {
  const [, counted = number, title = text] = /^(\d+)\s*[:：](.+)$/.exec(text) ?? [];
  return depth > 0 && counted && title ? headingOf(counted, title) : null;
}

const headingOf = (number: string, behind: string): NumberedHeading => ({
  index: readNumber(number),
  title: titleBehind(behind),
});

/** The title in "】—— 潮信", "：《潮信》" or "：潮信】". */
export function titleBehind(text: string): string {
  const title = text.replace(/^([^【]*)】/, "$1").replace(/^[\s·.、:：|｜\]—-]+/, "");
  return withoutBrackets(title);
}
