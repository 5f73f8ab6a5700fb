import type { CSSProperties } from "react";
import { Card } from "./Card.tsx";
import styles from "./Skeleton.module.css";

export function SkeletonLine({
  w = "100%",
  h = 14,
  style,
}: {
  w?: number | string;
  h?: number;
  style?: CSSProperties;
}) {
  return <div className={styles.line} style={{ width: w, height: h, ...style }} aria-hidden />;
}

export function SkeletonCard() {
  return (
    <Card className={styles.card} aria-hidden>
      <SkeletonLine w="40%" h={18} />
      <SkeletonLine w="90%" />
      <SkeletonLine w="75%" />
      <SkeletonLine w="55%" />
    </Card>
  );
}

export function SkeletonList({ rows = 6 }: { rows?: number }) {
  return (
    <div className={styles.list} aria-hidden>
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows differ by nothing else
        <div key={row} className={styles.row}>
          <SkeletonLine w={34} h={34} style={{ flex: "none", borderRadius: 9 }} />
          <div className={styles.lines}>
            <SkeletonLine w={`${75 - 6 * row}%`} h={12} />
            <SkeletonLine w={`${45 + 4 * row}%`} h={10} />
          </div>
        </div>
      ))}
    </div>
  );
}
