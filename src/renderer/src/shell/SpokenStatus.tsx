import { useSaid } from "../stores/ui/said.ts";
import styles from "./SpokenStatus.module.css";

/**
 * What starts and ends, for screen readers. Always there: they don't hear what stands in a new region from
 * its first moment.
 */
export function SpokenStatus() {
  return (
    <div className={styles.spoken} role="status" aria-atomic={false}>
      {useSaid().map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  );
}
