import type { CanvasNodeType } from "../../../../../shared/types/canvas.ts";
import { NODE_TONE } from "../../../canvas/nodeTone.ts";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { nodeTypeIcon } from "../nodeTypeIcon.tsx";
import styles from "./NodeTypeTile.module.css";

/** A type in a menu. */
export function NodeTypeTile({ type }: { type: CanvasNodeType }) {
  return (
    <IconTile
      className={styles.tile}
      icon={nodeTypeIcon(type, 13)}
      tone={NODE_TONE[type]}
      size={22}
    />
  );
}
