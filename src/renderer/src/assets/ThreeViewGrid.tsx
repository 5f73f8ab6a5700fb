import { User } from "lucide-react";
import { classNames } from "../widgets/classNames.ts";
import styles from "./ThreeViewGrid.module.css";

const VIEWS = ["正视图", "侧视图", "背视图"];

const ICON_SIZE = { sm: 18, md: 22, lg: 24 };

/** Where the three pictures of a character will be. */
export function ThreeViewGrid({
  size = "lg",
  label,
}: {
  size?: keyof typeof ICON_SIZE;
  label?: string;
}) {
  return (
    <ul className={classNames(styles.views, styles[size])} aria-label={label}>
      {VIEWS.map((view) => (
        <li key={view}>
          <User size={ICON_SIZE[size]} aria-hidden />
          {view}
        </li>
      ))}
    </ul>
  );
}
