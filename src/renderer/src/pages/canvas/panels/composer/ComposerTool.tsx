import type { ReactNode } from "react";
import { Button } from "../../../../widgets/Button.tsx";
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
  /** The tooltip. */
  title?: string;
  /** For a tool that opens something. */
  pressed?: boolean;
  onPress: () => void;
}) {
  return (
    <Button
      className={styles.tool}
      size="sm"
      variant="quiet"
      icon={icon}
      title={title}
      aria-pressed={pressed}
      onClick={onPress}
    >
      {label}
    </Button>
  );
}
