import { SkeletonLine } from "../widgets/Skeleton.tsx";
import { Spinner } from "../widgets/Spinner.tsx";
import styles from "./ReplyAwaited.module.css";

/** Holds the place of a reply of which nothing has come yet. */
export function ReplyAwaited({
  label,
  groups,
}: {
  label: string;
  /** How long its lines may be, in percent, paragraph by paragraph. */
  groups: readonly (readonly number[])[];
}) {
  return (
    <div className={styles.awaited} role="status">
      <p>
        <Spinner /> {label}
      </p>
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
