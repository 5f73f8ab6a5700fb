import { SkeletonLine } from "../widgets/Skeleton.tsx";
import { Spinner } from "../widgets/Spinner.tsx";
import styles from "./ReplyAwaited.module.css";
import { StillAwaited } from "./StillAwaited.tsx";

/** Holds the place of a reply, or of what is still to come of it. */
export function ReplyAwaited({
  label,
  text = "",
  groups,
}: {
  label: string;
  /** What has come, where it is shown below. */
  text?: string;
  /** How long its lines may be, in percent, paragraph by paragraph. */
  groups: readonly (readonly number[])[];
}) {
  return (
    <div className={styles.awaited}>
      <div>
        <p>
          <Spinner /> {label}
        </p>
        <StillAwaited heard={`${label} ${text.length}`} />
      </div>
      {groups.map((widths) => (
        <div key={widths.join()}>
          {widths.map((width) => (
            <SkeletonLine key={width} w={`${width}%`} />
          ))}
        </div>
      ))}
    </div>
  );
}
