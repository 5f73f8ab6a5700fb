import { memo } from "react";
import ReactMarkdown, { type Components } from "react-markdown";
import remarkBreaks from "remark-breaks";
import { classNames } from "./classNames.ts";
import styles from "./Markdown.module.css";
import { MarkdownImage } from "./MarkdownImage.tsx";
import { hasCrossReferences, markdownParts } from "./markdownParts.ts";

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

/** Only web addresses lead anywhere. */
function transformUrl(url: string): string {
  return /^https?:\/\//i.test(url) && URL.canParse(url) ? url : "";
}

const KEEP_LINES = [remarkBreaks];

const Part = memo(function Part({ text, keepLines }: { text: string; keepLines: boolean }) {
  return (
    <ReactMarkdown
      components={COMPONENTS}
      urlTransform={transformUrl}
      remarkPlugins={keepLines ? KEEP_LINES : undefined}
    >
      {text}
    </ReactMarkdown>
  );
});

export interface MarkdownProps {
  text: string;
  /** For stories, dialogue and verse: a line that ends in the text ends on the screen. */
  keepLines?: boolean;
  /** More is to come: what is finished isn't drawn again with each piece. */
  growing?: boolean;
  className?: string;
}

export const Markdown = memo(function Markdown({
  text,
  keepLines = false,
  growing,
  className,
}: MarkdownProps) {
  const parts = !growing && hasCrossReferences(text) ? [text] : markdownParts(text);
  return (
    <div className={classNames(styles.markdown, className)}>
      {parts.map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: parts never change places
        <Part key={place} text={part} keepLines={keepLines} />
      ))}
    </div>
  );
});
