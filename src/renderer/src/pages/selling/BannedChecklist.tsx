import { TriangleAlert } from "lucide-react";
import { BANNED_CHECKLIST } from "../../product/adLaw.ts";
import { Note } from "../../widgets/Note.tsx";
import styles from "./BannedChecklist.module.css";

export function BannedChecklist() {
  return (
    <ul className={styles.checklist}>
      {BANNED_CHECKLIST.map((line) => (
        <li key={line}>
          <Note tone="warning" icon={<TriangleAlert aria-hidden />}>
            {line}
          </Note>
        </li>
      ))}
    </ul>
  );
}
