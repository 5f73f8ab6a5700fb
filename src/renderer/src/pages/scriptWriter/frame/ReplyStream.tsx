import { ReplyAwaited } from "../../../studio/ReplyAwaited.tsx";
import { classNames } from "../../../widgets/classNames.ts";
import { Markdown } from "../../../widgets/Markdown.tsx";
import styles from "./ReplyStream.module.css";
import { showAll } from "./showAll.ts";

/** A reply while it is written. */
export function ReplyStream({
  label,
  text,
  className,
}: {
  label: string;
  text: string;
  className?: string;
}) {
  return (
    <div ref={showAll} className={classNames(styles.stream, className)}>
      <ReplyAwaited label={label} groups={text ? [] : [[96, 88, 72]]} />
      {text && <Markdown text={text} keepLines growing />}
    </div>
  );
}
