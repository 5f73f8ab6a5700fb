import { ReplyAwaited } from "../../../studio/ReplyAwaited.tsx";
import { Markdown } from "../../../widgets/Markdown.tsx";
import styles from "./ReplyStream.module.css";

/** A reply while it is written. */
export function ReplyStream({ label, text }: { label: string; text: string }) {
  return (
    <div className={styles.stream}>
      <ReplyAwaited label={label} groups={text ? [] : [[96, 88, 72]]} />
      {text && <Markdown text={text} keepLines growing />}
    </div>
  );
}
