import type { ReactNode } from "react";
import styles from "./CardGrid.module.css";
import { SkeletonCard } from "./Skeleton.tsx";

/** Cards side by side, as many as have room. */
export function CardGrid({ children }: { children: ReactNode }) {
  return <div className={styles.grid}>{children}</div>;
}

/** The same grid while its cards are on their way. */
export function SkeletonGrid({ cards = 6 }: { cards?: number }) {
  return (
    <CardGrid>
      {Array.from({ length: cards }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the cards differ by nothing else
        <SkeletonCard key={place} />
      ))}
    </CardGrid>
  );
}
