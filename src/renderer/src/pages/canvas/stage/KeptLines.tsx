import { useCallback } from "react";
import type { KeptCard } from "../../../../../shared/types/canvas.ts";
import { NODE_WIDTH } from "../../../canvas/cardSizes.ts";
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
        const isFar = zoom < NAMES_ALONE_BELOW;
        const card = nodes.find(({ id }) => id === node.id);
        const { type, ...corner } = card ?? node;
        // From afar at the other corner: a card's name begins at this one.
        const left = corner.x + (isFar ? NODE_WIDTH[type] : 0);
        const shift = isFar ? "-100%, -50%" : card ? "0, calc(-100% - 8px)" : "0";
        line.style.transform = `translate(${x + left * zoom}px, ${y + corner.y * zoom}px) translate(${shift})`;
        line.toggleAttribute("data-far", isFar);
      }),
    [node],
  );
  return (
    <div ref={place} className={styles.place}>
      <KeptLine kept={kept} />
    </div>
  );
}
