import { Well } from "../../widgets/DetailPart.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import styles from "./QuotedMarkdown.module.css";

/** Somebody else's document: its titles are smaller than those around it. */
export function QuotedMarkdown({ text }: { text: string }) {
  return (
    <Well>
      <Markdown className={styles.quoted} text={text} />
    </Well>
  );
}
