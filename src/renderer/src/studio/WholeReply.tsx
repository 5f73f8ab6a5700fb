import { Markdown } from "../widgets/Markdown.tsx";
import styles from "./WholeReply.module.css";

interface WholeReplyProps {
  text: string;
  label?: string;
  isOpen?: boolean;
}

/** All that a model wrote, below what was read of it. */
export const WholeReply = ({ text, label = "查看模型原文", isOpen }: WholeReplyProps) => (
  <details className={styles.reply} open={isOpen}>
    <summary>{label}</summary>
    <Markdown text={text} keepLines />
  </details>
);
