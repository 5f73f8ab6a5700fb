import { useCallback } from "react";
import type { KeptCard } from "../../../../../shared/types/canvas.ts";
import { NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import { offeredCards } from "../../../canvas/keptCards.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { NAMES_ALONE_BELOW } from "../../../canvas/viewport.ts";
import { KeptLine } from "../panels/KeptLine.tsx";
import { followView } from "./followView.ts";
import styles from "./KeptLines.module.css";
import { stageSize } from "./stageSize.ts";

/** What changes took from the canvas, each where it was: over its card, or in the place of that. */
export function KeptLines() {
  const kept = useCanvas((state) => state.kept);
  const filters = useCanvas((state) => state.filters);
  // A card that comes or goes changes what is kept.
  const { nodes } = useCanvas.getState();
  const shown = kept.filter(({ node }) => filters[node.type]);
  return offeredCards({ nodes, kept: shown }).map((cards) => (
    <LineInPlace key={cards[0]?.id} cards={cards} />
  ));
}

/** At the first of the cards that is in view. */
function LineInPlace({ cards }: { cards: readonly KeptCard[] }) {
  const place = useCallback(
    (line: HTMLDivElement) =>
      followView(() => {
        const { nodes, viewport } = useCanvas.getState();
        const { x, y, zoom } = viewport;
        const isFar = zoom < NAMES_ALONE_BELOW;
        const places = cards.map(({ node }) => {
          const card = nodes.find(({ id }) => id === node.id);
          const { type, ...corner } = card ?? node;
          // From afar at the other corner: a card's name begins at this one.
          const left = corner.x + (isFar ? NODE_WIDTH[type] : 0);
          const shift = isFar ? "-100%, -50%" : card ? "0, calc(-100% - 8px)" : "0";
          return { left: x + left * zoom, top: y + corner.y * zoom, shift };
        });
        const { width, height } = stageSize.getState();
        const inView = places.find(
          ({ left, top }) => left >= 0 && left < width && top >= 0 && top < height,
        );
        const at = inView ?? places[0];
        if (at)
          line.style.transform = `translate(${at.left}px, ${at.top}px) translate(${at.shift})`;
        line.toggleAttribute("data-far", isFar);
      }),
    [cards],
  );
  const [first] = cards;
  return (
    <div ref={place} className={styles.place}>
      {first && <KeptLine kept={first} />}
    </div>
  );
}
