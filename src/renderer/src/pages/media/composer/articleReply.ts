import { linesOf } from "../../../../../shared/text.ts";
import type { HotTopic } from "../../../../../shared/types/hotnews.ts";
import { withoutDressing } from "../../../../../shared/withoutDressing.ts";

export interface ParsedArticle {
  /** Empty when the reply names none. */
  title: string;
  body: string;
}

const LONGEST_TITLE_LINE = 40;
const TAGS_AT_MOST = 5;

/** "# 标题" on a line of its own: the title is the next one. */
const LABEL_ALONE = /^[#*\s]*(?:标题|title)[*\s]*[:：]?[*\s]*\n+(?=.*\n)/i;
const LABELLED = /^(?:标题|title)\s*[:：]\s*(.+)$/i;
/** Some models announce the article first: "好的，以下是稿件：". */
const GREETING = /^.*[:：。！!]\n(?=[#*\s]*(?:标题|title)[*\s]*[:：])/i;
const QUOTES = /^["“”'‘’]+|(?<!["“”'‘’])["“”'‘’]+$/g;
const SENTENCE_END = /[。！？!?；;]$/;

export function parseArticleOutput(reply: string): ParsedArticle {
  const text = reply.replaceAll("\r\n", "\n").trim();
  const article = text.replace(GREETING, "").trimStart().replace(LABEL_ALONE, "");
  const [first = "", ...rest] = linesOf(article);
  const line = withoutMarks(first);
  const [, labelled] = LABELLED.exec(line) ?? [];
  const isTitle = rest.length > 0 && line.length <= LONGEST_TITLE_LINE && !SENTENCE_END.test(line);
  if (labelled === undefined && !isTitle) return { title: "", body: withoutMarkdown(text) };
  const title = labelled === undefined ? line : labelled.trim().replace(QUOTES, "");
  // No reply leaves the editor empty.
  return { title, body: withoutMarkdown(withoutDressing(rest.join("\n")) || text) };
}

/** No platform reads Markdown. */
const withoutMarkdown = (text: string) =>
  text.replace(/^#{1,6}[ \t]+/gm, "").replace(/\*\*(?=\S)([^*\n]+)\*\*/g, "$1");

/** Models like to write the title as a heading, in bold, or both. */
function withoutMarks(line: string): string {
  return line
    .trim()
    .replace(/^#+\s*/, "")
    .replaceAll("**", "")
    .trim();
}

/** The topic tags that an article about it begins with. */
export function buildTopicNote({ tags = [] }: Pick<HotTopic, "tags">): string {
  return tags
    .slice(0, TAGS_AT_MOST)
    .map((tag) => tag.trim().replace(/^#/, "").trim())
    .filter((tag) => tag !== "")
    .join(" ");
}
