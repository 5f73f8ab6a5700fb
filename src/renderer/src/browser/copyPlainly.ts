import { isWebAddress } from "../../../shared/isWebAddress.ts";
import { isEditable } from "./isEditable.ts";

// What says something by its name alone.
const BLOCKS =
  "blockquote, dd, dl, dt, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, table, tbody, td, th, thead, tr, ul";
const WORDS = "a, b, br, code, del, em, i, img, s, strong, sub, sup, u";
const FACTS = ["alt", "colspan", "rowspan", "start"];
const ADDRESSES = ["href", "src"];

/** Their parts mean nothing alone. A part of a line is no paragraph, and goes into the middle of another. */
const WHOLE = "blockquote, dl, ol, pre, table, tbody, thead, tr, ul";

const WITHOUT_CONTENT = "br, hr, img[src^=http], td, th";

/**
 * Copies the structure of what is selected and none of its looks: the engine adds the theme's colours, and
 * editors for articles keep them. Fields and editors copy in their own way.
 */
export function copyPlainly(event: ClipboardEvent): void {
  const selection = getSelection();
  if (event.defaultPrevented || isEditable(event.target) || !selection || selection.isCollapsed) {
    return;
  }
  const range = selection.getRangeAt(0);
  const copies = nodesOf(range).flatMap((node) => copyOf(node, range));
  if (copies.length === 0) return;
  const sheet = elementOf("div", copies);
  sheet.style.cssText = "position:fixed;inset:0;clip-path:inset(50%)";
  document.body.append(sheet);
  event.clipboardData?.setData("text/html", sheet.innerHTML);
  // The inner ones first: an item may begin with a list of its own.
  for (const item of [...sheet.querySelectorAll("li")].reverse()) {
    firstWords(item)?.before(marks.get(item) ?? "");
  }
  // biome-ignore lint/performance/useDomNodeTextContent: the text as it was shown, in lines
  event.clipboardData?.setData("text/plain", sheet.innerText);
  sheet.remove();
  event.preventDefault();
}

function nodesOf({ commonAncestorContainer: common }: Range): Node[] {
  if (!(common instanceof Element)) return [common];
  if (!common.matches(WHOLE)) return [...common.childNodes];
  return [(common.matches("tbody, thead, tr") && common.closest("table")) || common];
}

type Copy = HTMLElement | string;

function copyOf(node: Node, range: Range): Copy[] {
  if (!range.intersectsNode(node)) return [];
  if (node instanceof Text) return copyOfText(node, range);
  if (!(node instanceof HTMLElement) || node.matches("select")) return [];
  const { display, listStyleType } = getComputedStyle(node);
  if (display === "none") return [];
  const content = isTextField(node)
    ? withLines(node.value)
    : [...node.childNodes].flatMap((child) => copyOf(child, range));
  if (content.length === 0 && !node.matches(WITHOUT_CONTENT)) return [];
  if (node.matches(BLOCKS)) {
    const copy = namesake(node, content);
    if (display === "list-item" && listStyleType !== "none") marks.set(copy, markOf(node, range));
    return [copy];
  }
  const copies = node.matches(WORDS) ? [namesake(node, content)] : content;
  return display.startsWith("inline") ? copies : [elementOf("div", copies)];
}

/** Those of copied list items. HTML has them by itself, a text doesn't. */
const marks = new WeakMap<HTMLElement, string>();

/** What the page shows before a list's item; nothing for one that is copied from its middle on. */
function markOf(item: HTMLElement, range: Range): string {
  const words = firstWords(item);
  if (words && range.comparePoint(words, 0) < 0) return "";
  const list = item.parentElement;
  if (!(list instanceof HTMLOListElement)) return "• ";
  return `${list.start + [...list.children].indexOf(item)}. `;
}

/** The first that an item says, maybe in a paragraph. */
function firstWords(item: HTMLElement): Text | undefined {
  const texts = document.createTreeWalker(item, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (text.data.trim()) return text;
  }
}

function copyOfText(text: Text, range: Range): Copy[] {
  const { userSelect, visibility, whiteSpaceCollapse } = getComputedStyle(
    text.parentElement ?? document.body,
  );
  if (userSelect === "none" || visibility !== "visible") return [];
  const start = text === range.startContainer ? range.startOffset : 0;
  const end = text === range.endContainer ? range.endOffset : text.length;
  const selected = text.data.slice(start, end);
  return whiteSpaceCollapse !== "collapse" ? withLines(selected) : selected ? [selected] : [];
}

function isTextField(node: HTMLElement): node is HTMLTextAreaElement | HTMLInputElement {
  return node.matches("textarea, input:is([type=text], [type=number], :not([type]))");
}

/** Of a text whose line ends and indents are shown. */
function withLines(text: string): Copy[] {
  if (!/\n|^ | {2}/.test(text)) return text ? [text] : [];
  const lines = text.replace(/\n$/, "").split("\n");
  const copy = elementOf(
    "span",
    lines.flatMap((line, place) => (place > 0 ? [elementOf("br"), line] : line)),
  );
  copy.style.whiteSpace = "pre-wrap";
  return [copy];
}

function namesake(node: HTMLElement, content: readonly Copy[]): HTMLElement {
  // Parts of a line that stand apart, as in a row, are blocks here: a paragraph can't hold them.
  const hasBlocks = content.some((each) => typeof each !== "string" && each.matches("div"));
  const copy = elementOf(node.matches("p") && hasBlocks ? "div" : node.tagName, content);
  for (const name of [...FACTS, ...ADDRESSES]) {
    const value = node.getAttribute(name) ?? "";
    if (value && (FACTS.includes(name) || isWebAddress(value))) copy.setAttribute(name, value);
  }
  return copy;
}

function elementOf(name: string, content: readonly Copy[] = []): HTMLElement {
  const element = document.createElement(name);
  element.append(...content);
  return element;
}
