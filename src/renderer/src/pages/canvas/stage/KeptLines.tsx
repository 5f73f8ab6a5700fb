import { useCallback } from "react";
import type { KeptCard } from "../../../../../shared/types/canvas.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { NAMES_ALONE_BELOW } from "../../../canvas/viewport.ts";
import { KeptLine } from "../panels/KeptLine.tsx";
import { followView } from "./followView.ts";
import styles from "./KeptLines.module.css";

/** What changes took from the canvas, each where it was: over its card, or in the place of that. */
export function KeptLines() {
  const kept = useCanvas((state) => state.kept);
  const filters = useCanvas((state) => state.filters);
  const newest = new Map(kept.map((one) => [one.node.id, one]));
  return [...newest.values()]
    .filter(({ node }) => filters[node.type])
    .map((one) => <LineInPlace key={one.node.id} kept={one} />);
}

function LineInPlace({ kept }: { kept: KeptCard }) {
  const { node } = kept;
  const place = useCallback(
    (line: HTMLDivElement) =>
      followView(() => {
        const { nodes, viewport } = useCanvas.getState();
        const { x, y, zoom } = viewport;
        const card = nodes.find(({ id }) => id === node.id);
        const corner = card ?? node;
        const above = card ? "translateY(calc(-100% - 8px))" : "";
        line.style.transform = `translate(${x + corner.x * zoom}px, ${y + corner.y * zoom}px) ${above}`;
        line.toggleAttribute("data-far", zoom < NAMES_ALONE_BELOW);
      }),
    [node],
  );
  return (
    <div ref={place} className={styles.place}>
      <KeptLine kept={kept} />
    </div>
  );
}
