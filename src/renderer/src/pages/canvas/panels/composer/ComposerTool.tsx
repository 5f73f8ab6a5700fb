import type { ReactNode } from "react";
import styles from "./ComposerTool.module.css";

export function ComposerTool({
  icon,
  label,
  title = label,
  pressed,
  onPress,
}: {
  icon: ReactNode;
  label: string;
  /** The tooltip and the accessible name. */
  title?: string;
  /** For a tool that opens something. */
  pressed?: boolean;
  onPress: () => void;
}) {
  return (
    <button
      type="button"
      className={styles.tool}
      title={title}
      aria-label={title}
      aria-pressed={pressed}
      onClick={onPress}
    >
      {icon}
      <span>{label}</span>
    </button>
  );
}
