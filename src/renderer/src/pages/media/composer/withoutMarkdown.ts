import { isWebAddress } from "../../../../../shared/isWebAddress.ts";

const RULE = /^[ \t]*([-*_])(?:[ \t]*\1){2,}[ \t]*$/;
const FENCE = /^[ \t]*(?:`{3,}|~{3,})[\w-]*[ \t]*$/;
/** Not ">_<". */
const QUOTE = /^[ \t]*(?:>(?:[ \t]+|$|(?=[>\p{Script=Han}“「《【*#])))+/u;
const HEADING = /^[ \t]*#{1,6}[ \t]+/;
const STARRED_ITEM = /^([ \t]*)\*[ \t]+/;
const BARE_LINK = /<(https?:\/\/[^\s<>]+)>/gi;
const LINK = /!?\[([^[\]]{0,300})\]\(<?([^\s()<>]{1,2000})>?(?:[ \t]+"[^"]*")?\)/g;

/** Neither "30*40*50cm" nor "(*^▽^*)" nor "a_b_c". */
const emphasis = (mark: string) =>
  new RegExp(
    `(?<![\\w/.=-]|${mark})${mark}(?=[\\p{L}\\p{N}“‘「『《【（(])(.{1,300}?)(?<!\\s)${mark}(?!\\w|${mark})`,
    "gu",
  );

const SPANS = [
  /\*\*(?=[^\s*])(.{1,300}?)(?<!\s)\*\*/g,
  emphasis("__"),
  emphasis("\\*"),
  emphasis("_"),
  /`(?=[^\s)）])([^`]+)`/g,
];

/** Platforms show plain text: the marks go; the words stay, and so does the address of a link. */
export function withoutMarkdown(text: string): string {
  return text
    .split("\n")
    .filter((line) => !RULE.test(line) && !FENCE.test(line))
    .map(withoutMarks)
    .join("\n")
    .replace(/\n{3,}/g, "\n\n");
}

function withoutMarks(line: string): string {
  const words = line
    .replace(QUOTE, "")
    .replace(HEADING, "")
    .replace(STARRED_ITEM, "$1- ")
    .replace(BARE_LINK, "$1")
    .replace(LINK, (link, name: string, address: string) => {
      if (!isWebAddress(address)) return link;
      return name && name !== address ? `${name}（${address}）` : address;
    });
  return SPANS.reduce((rest, span) => rest.replace(span, "$1"), words);
}
