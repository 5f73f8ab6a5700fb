import { memo, type ReactNode, useState } from "react";
import ReactMarkdown, { type Components } from "react-markdown";
import remarkBreaks from "remark-breaks";
import remarkCjkFriendly from "remark-cjk-friendly";
import { chatPictureIn } from "../../../shared/pictureAddresses.ts";
import { classNames } from "./classNames.ts";
import { goingOn } from "./goingOn.ts";
import styles from "./Markdown.module.css";
import { MarkdownImage } from "./MarkdownImage.tsx";
import {
  hasCrossReferences,
  isTooHard,
  type MarkdownPart,
  markdownParts,
} from "./markdownParts.ts";
import { partKeys } from "./partKeys.ts";

const COMPONENTS: Components = {
  a: ({ href, title, children }) => (
    <a href={href || undefined} title={title} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  ),
  img: ({ src, alt = "", title }) => (
    <MarkdownImage address={typeof src === "string" ? src : ""} text={alt} title={title} />
  ),
};

/** Only web addresses lead anywhere, and a chat's own pictures show. */
function transformUrl(url: string, attribute: string): string {
  if (attribute === "src" && chatPictureIn(url)) return url;
  return /^https?:\/\//i.test(url) && URL.canParse(url) ? url : "";
}

/** Without it "**人物：**沈砚" keeps its asterisks. */
const PLUGINS = [remarkCjkFriendly];
const KEEP_LINES = [remarkCjkFriendly, remarkBreaks];

interface PartProps extends MarkdownPart {
  keepLines: boolean;
}

const Part = memo(function Part({ text, goesOn, keepLines }: PartProps) {
  if (isTooHard(text)) return <p>{text}</p>;
  return (
    <ReactMarkdown
      components={COMPONENTS}
      urlTransform={transformUrl}
      remarkPlugins={keepLines ? KEEP_LINES : PLUGINS}
      rehypePlugins={goingOn(goesOn, styles.goesOn)}
    >
      {text}
    </ReactMarkdown>
  );
});

export interface MarkdownProps {
  text: string;
  /** For stories, dialogue and verse: a line that ends in the text ends on the screen. */
  keepLines?: boolean;
  /** More is to come, behind a caret: what is finished isn't drawn again with each piece. */
  growing?: boolean;
  className?: string;
}

export const Markdown = memo(function Markdown({
  text,
  keepLines = false,
  growing,
  className,
}: MarkdownProps) {
  const parts =
    !growing && hasCrossReferences(text) ? [{ text }] : markdownParts(text, { keepLines });
  return (
    <div className={classNames(styles.markdown, growing && styles.growing, className)}>
      {parts.map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: parts never change places
        <Part key={place} {...part} keepLines={keepLines} />
      ))}
    </div>
  );
});

/** From here on a text that is being written does without what has it drawn whole after each key. */
const LONG_TEXT = 20_000;

/** So many blocks the engine skips at once while they are out of sight. */
const SECTION_BLOCKS = 32;

/** A text that is being written, at any place: only the blocks that change are drawn again. */
export const WrittenMarkdown = memo(function WrittenMarkdown({ text }: { text: string }) {
  const [keysOf] = useState(partKeys);
  const isWhole = text.length < LONG_TEXT && hasCrossReferences(text);
  const parts = isWhole ? [{ text }] : markdownParts(text, { partLength: 0, keepLines: true });
  const keys = keysOf(parts.map((part) => part.text));
  const sections: { key: number; blocks: ReactNode[] }[] = [];
  for (const [place, part] of parts.entries()) {
    const key = keys[place] ?? 0;
    // By the block's own name: what is written before it doesn't move it to another section.
    if (place === 0 || key % SECTION_BLOCKS === 0) sections.push({ key, blocks: [] });
    sections.at(-1)?.blocks.push(<Part key={key} {...part} keepLines />);
  }
  return (
    <div className={styles.markdown}>
      {sections.map(({ key, blocks }) => (
        <div key={key} className={styles.section}>
          {blocks}
        </div>
      ))}
    </div>
  );
});
