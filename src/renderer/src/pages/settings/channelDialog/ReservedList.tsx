import { Badge } from "../../../widgets/Badge.tsx";
import styles from "./ReservedList.module.css";

/** What a later version will bring. */
export function ReservedList({ title, items }: { title: string; items: readonly string[] }) {
  return (
    <section className={styles.reserved}>
      <h3>{title}</h3>
      <ul>
        {items.map((item) => (
          <li key={item}>
            {item}
            <Badge>预留</Badge>
          </li>
        ))}
      </ul>
    </section>
  );
}
