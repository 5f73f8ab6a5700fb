import { BRAND } from "../../../shared/brand.ts";
import styles from "./ProductName.module.css";

/** Name and version, at the right end of a page's head. */
export function ProductName() {
  return (
    <p className={styles.product}>
      {BRAND.productName} <span>v{BRAND.version}</span>
    </p>
  );
}
