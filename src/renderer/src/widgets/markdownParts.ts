const BLANK = /^[ \t\r]*$/;
const ITEM_MARK = "(?:[-+*]|\\d{1,9}[.)])";
const LIST_ITEM = new RegExp(`^ {0,3}${ITEM_MARK}(?:[ \\t]|$)`);
/** The last line while it may still become a list item. */
const MAYBE_LIST_ITEM = /^(?:[-+*]|\d{1,9}[.)]?)$/;
/** Also inside list items, whatever their depth. */
const FENCE = new RegExp(`^(?:[ \\t]|${ITEM_MARK}[ \\t])*(\`{3,}|~{3,})(.*)`);

/** Enough that a long text has few parts, little enough to be drawn again for every piece. */
const PART_LENGTH = 400;

/**
 * Cuts a Markdown text into parts that look the same when each is drawn on its own. However the text
 * grows, all parts but the last stay as they are: a cut stands before a line that surely begins a new
 * block, after a blank line and outside fences, lists and indented code.
 */
export function markdownParts(text: string, partLength = PART_LENGTH): string[] {
  const parts: string[] = [];
  let partStart = 0;
  let fence = "";
  let inList = false;
  let afterBlank = false;

  for (let start = 0, next: number; start < text.length; start = next) {
    const lineEnd = text.indexOf("\n", start);
    const isLast = lineEnd < 0;
    next = isLast ? text.length : lineEnd + 1;
    const line = text.slice(start, isLast ? next : lineEnd);

    if (fence) {
      if (closesFence(line, fence)) fence = "";
      continue;
    }
    if (BLANK.test(line)) {
      afterBlank = true;
      continue;
    }
    const isItem = LIST_ITEM.test(line) || (isLast && MAYBE_LIST_ITEM.test(line));
    if (afterBlank && !/^[ \t]/.test(line) && !(inList && isItem)) {
      inList = false;
      if (start - partStart >= partLength) {
        parts.push(text.slice(partStart, start));
        partStart = start;
      }
    }
    inList ||= isItem;
    fence = openedFence(line);
    afterBlank = false;
  }
  return [...parts, text.slice(partStart)];
}

function openedFence(line: string): string {
  const [, mark = "", info = ""] = FENCE.exec(line) ?? [];
  return mark.startsWith("`") && info.includes("`") ? "" : mark;
}

function closesFence(line: string, fence: string): boolean {
  const mark = line.trim();
  return mark.startsWith(fence) && mark === fence.charAt(0).repeat(mark.length);
}

/** A hundred quotes or lists within each other. */
const TOO_DEEP = new RegExp(`^(?:[ \\t]*(?:>|${ITEM_MARK}[ \\t])){100}`, "m");

/** Whether drawing the text could exhaust the stack: a model may repeat a mark until its limit. */
export function isTooDeep(text: string): boolean {
  return TOO_DEEP.test(text);
}

const CROSSES_PARTS =
  /^ {0,3}(?:\[(?:[^[\]\\]|\\[\s\S])+\]:|<(?:[!?]|pre|script|style|textarea))/im;

/** Whether something in the text may reach over a cut: a link's definition, raw HTML. */
export function hasCrossReferences(text: string): boolean {
  return CROSSES_PARTS.test(text);
}
