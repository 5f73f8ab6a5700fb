import styles from "./Spinner.module.css";

/** Only shows that something moves: the words stand beside it. */
export function Spinner({ size = 14 }: { size?: number }) {
  return <span className={styles.spinner} style={{ width: size, height: size }} aria-hidden />;
}
