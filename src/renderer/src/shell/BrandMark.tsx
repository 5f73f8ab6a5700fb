/*
 * Draws the character 砚 in a square of side `size`, its font at 0.6 of that: 26 gives 15.6 px.
 * Screen readers skip it.
 */
import styles from "./BrandMark.module.css";

export function BrandMark({ size }: { size: number }) {
  return (
    <span
      className={styles.mark}
      style={{ width: size, height: size, fontSize: size * 0.6 }}
      aria-hidden
    >
      砚
    </span>
  );
}
