import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { useStore } from "zustand";
import type { CanvasNode, CanvasViewport } from "../../../../../shared/types/canvas.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { followView } from "../stage/followView.ts";
import { stageSize } from "../stage/stageSize.ts";
import { useStage } from "../stage/useStage.ts";
import styles from "./CanvasCards.module.css";
import { CanvasNodeCard } from "./CanvasNodeCard.tsx";
import { cardPace, type Motion } from "./cardPace.ts";
import { nextCards } from "./nextCards.ts";
import { showNameAlone, showNames } from "./showNames.ts";
import { shownCards } from "./shownCards.ts";

type Elements = ReadonlyMap<string, HTMLElement>;

/** Someone types or tabs in the card, or it plays something. */
function isInUse(card: Element | undefined): boolean {
  if (!card) return false;
  if (card.contains(document.activeElement)) return true;
  const players = card.querySelectorAll<HTMLMediaElement>("audio, video");
  return [...players].some((player) => !player.paused);
}

/** Puts the cards where their nodes are; of those in `placed` they are there already. */
function placeCards(
  elements: Elements,
  nodes: readonly CanvasNode[],
  placed: readonly CanvasNode[] = [],
): void {
  for (const [index, node] of nodes.entries()) {
    if (node === placed[index]) continue;
    const card = elements.get(node.id);
    if (card) card.style.transform = `translate(${node.x}px, ${node.y}px)`;
  }
}

function motionBetween(before: CanvasViewport, now: CanvasViewport): Motion {
  if (before.zoom !== now.zoom) return "zoom";
  return before === now ? "none" : "pan";
}

/** The world with its cards. React makes them; where they stand it needn't know. */
export function CanvasCards() {
  const world = useRef<HTMLDivElement>(null);
  const elements = useRef(new Map<string, HTMLElement>());
  const { ids } = useStore(shownCards);
  const views = useCanvas((state) => state.views);
  const selectedId = useCanvas((state) => state.selectedId);
  const draggedId = useStage((state) => state.draggedId);
  const linkFrom = useStage((state) => state.link?.fromId);
  const linkTo = useStage((state) => state.link?.targetId);
  const [firstNodes] = useState(() => new Set(useCanvas.getState().nodes.map(({ id }) => id)));
  const shownViews = useMemo(() => views.filter(({ id }) => ids.has(id)), [views, ids]);

  useLayoutEffect(() => {
    let placed = useCanvas.getState().nodes;
    let seenFrom = useCanvas.getState().viewport;
    const budgetOf = cardPace();

    function draw(frameTime: number): boolean {
      const { nodes, filters, viewport, selectedId } = useCanvas.getState();
      const { draggedId, link } = useStage.getState();
      const { x, y, zoom } = viewport;
      if (world.current) {
        world.current.style.transform = `translate(${x}px, ${y}px) scale(${zoom})`;
      }
      if (nodes !== placed) placeCards(elements.current, nodes, placed);
      placed = nodes;

      const stage = stageSize.getState();
      // Behind another tab everything stays as it is.
      if (stage.width === 0) return false;
      const budget = budgetOf(frameTime, motionBetween(seenFrom, viewport));
      seenFrom = viewport;
      const shown = shownCards.getState().ids;
      const next = nextCards({
        nodes,
        filters,
        viewport,
        stage,
        shown,
        needed: [selectedId, draggedId, link?.fromId, link?.targetId],
        isInUse: (id) => isInUse(elements.current.get(id)),
        budget,
      });
      if (next.ids !== shown) shownCards.setState({ ids: next.ids });
      const isNamed = budget > 0 && !showNames(elements.current.values(), zoom, budget);
      return !isNamed || !next.isComplete;
    }

    const stop = followView(draw);
    return () => {
      stop();
      shownCards.setState({ ids: new Set() });
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: new elements are to be placed
  useLayoutEffect(() => {
    const { nodes, viewport } = useCanvas.getState();
    for (const card of elements.current.values()) {
      if (!card.style.transform) showNameAlone(card, viewport.zoom);
    }
    placeCards(elements.current, nodes);
  }, [shownViews]);

  return (
    <div ref={world} className={styles.world}>
      {shownViews.map((view) => (
        <CanvasNodeCard
          key={view.id}
          view={view}
          elements={elements.current}
          isNew={!firstNodes.has(view.id)}
          selected={view.id === selectedId}
          dragging={view.id === draggedId}
          linkSource={view.id === linkFrom}
          linkTarget={view.id === linkTo}
        />
      ))}
    </div>
  );
}
