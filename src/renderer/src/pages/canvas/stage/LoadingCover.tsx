/*
 * Covers the stage with three skeleton cards; they are hidden from assistive technology, which
 * gets the status text instead.
 */
import { SkeletonLine } from "../../../widgets/Skeleton.tsx";
import styles from "./LoadingCover.module.css";

export function LoadingCover() {
  return (
    <div className={styles.cover} role="status">
      <div className={styles.cards} aria-hidden>
        {[1, 2, 3].map((card) => (
          <div key={card} className={styles.card}>
            <SkeletonLine w="38%" h={12} />
            <SkeletonLine w="82%" h={10} />
            <SkeletonLine w="64%" h={10} />
          </div>
        ))}
      </div>
      <p>正在载入画布节点…</p>
    </div>
  );
}
