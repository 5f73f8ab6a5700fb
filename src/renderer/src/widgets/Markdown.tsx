import { memo } from "react";
import ReactMarkdown, { type Components, defaultUrlTransform } from "react-markdown";
import { classNames } from "./classNames.ts";
import styles from "./Markdown.module.css";
import { hasCrossReferences, markdownParts } from "./markdownParts.ts";

const COMPONENTS: Components = {
  a: ({ href, title, children }) => (
    <a href={href || undefined} title={title} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  ),
};

/** Only web addresses lead anywhere; pictures keep the renderer's own rule. */
function transformUrl(url: string, attribute: string): string {
  if (attribute === "href" && !/^https?:\/\//i.test(url)) return "";
  return defaultUrlTransform(url);
}

const Part = memo(function Part({ text }: { text: string }) {
  return (
    <ReactMarkdown components={COMPONENTS} urlTransform={transformUrl}>
      {text}
    </ReactMarkdown>
  );
});

export interface MarkdownProps {
  text: string;
  /** More is to come: what is finished isn't drawn again with each piece. */
  growing?: boolean;
  className?: string;
}

export const Markdown = memo(function Markdown({ text, growing, className }: MarkdownProps) {
  const parts = !growing && hasCrossReferences(text) ? [text] : markdownParts(text);
  return (
    <div className={classNames(styles.markdown, className)}>
      {parts.map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: parts never change places
        <Part key={place} text={part} />
      ))}
    </div>
  );
});
