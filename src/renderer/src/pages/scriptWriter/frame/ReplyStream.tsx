import { GrowingReply } from "../../../studio/GrowingReply.tsx";
import { ReplyAwaited } from "../../../studio/ReplyAwaited.tsx";
import { classNames } from "../../../widgets/classNames.ts";
import { useIntoView } from "../../../widgets/useIntoView.ts";
import styles from "./ReplyStream.module.css";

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
  const box = useIntoView<HTMLDivElement>();
  return (
    <div ref={box} className={classNames(styles.stream, className)}>
      <ReplyAwaited label={label} text={text} groups={text ? [] : [[96, 88, 72]]} />
      {text && <GrowingReply text={text} />}
    </div>
  );
}
