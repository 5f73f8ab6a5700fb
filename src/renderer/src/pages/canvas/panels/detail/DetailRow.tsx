import { Copy } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "../../../../widgets/Button.tsx";
import { classNames } from "../../../../widgets/classNames.ts";
import styles from "./DetailRow.module.css";

/** Short facts share a line, two by two. */
export function DetailRow({
  label,
  wide = false,
  children,
}: {
  label: string;
  wide?: boolean;
  children: ReactNode;
}) {
  return (
    <div className={classNames(styles.row, wide && styles.wide)}>
      <h3>{label}</h3>
      <div className={styles.value}>{children}</div>
    </div>
  );
}

/** What the creator or the model wrote, else the words in its place. */
export function TextRow({ label, text, empty }: { label: string; text: string; empty: string }) {
  return (
    <DetailRow label={label} wide>
      {text ? <p className={styles.prose}>{text}</p> : <p className={styles.empty}>{empty}</p>}
    </DetailRow>
  );
}

export function PromptRow({
  label,
  prompt,
  onCopy,
}: {
  label: string;
  prompt: string;
  onCopy: () => void;
}) {
  return (
    <div className={classNames(styles.row, styles.wide)}>
      <div className={styles.head}>
        <h3>{label}</h3>
        <Button variant="quiet" size="sm" icon={<Copy />} onClick={onCopy}>
          复制
        </Button>
      </div>
      <p className={styles.prompt} lang="en">
        {prompt}
      </p>
    </div>
  );
}
