import styles from "./ToneDot.module.css";
import type { Tone } from "./tone.ts";

/** Says how something stands, beside the words; without a tone in that of what is around it. */
export function ToneDot({ tone }: { tone?: Tone }) {
  return <i className={styles.dot} data-tone={tone} aria-hidden />;
}
