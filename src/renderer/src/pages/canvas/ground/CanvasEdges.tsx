/*
 * Paints sky, edges and cards onto one canvas element, in that order, so that cards cover the
 * lines. React only provides the element: draw reads the stores itself when followView or a change
 * of theme calls it, so a moving view needs no render from here. Two memories spare work:
 * lineKeeper holds the gathered lines, and draw holds what its last frame was made from. Each
 * painted frame also hands its distinct lines to setPressableLines.
 */
import { useLayoutEffect, useRef } from "react";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import type { Size } from "../../../canvas/geometry.ts";
import { visibleEdgesOf } from "../../../canvas/links.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { shownCards } from "../cards/shownCards.ts";
import { followView } from "../stage/followView.ts";
import { stageSize } from "../stage/stageSize.ts";
import { useStage } from "../stage/useStage.ts";
import styles from "./CanvasEdges.module.css";
import { drawCards } from "./drawCards.ts";
import { drawEdges } from "./drawEdges.ts";
import { drawSky } from "./drawSky.ts";
import { type EdgeLine, edgeLines, linesInView } from "./edgeLines.ts";
import { groundColors, onThemeChange } from "./groundColors.ts";
import { setPressableLines } from "./pressableLines.ts";

type CanvasState = ReturnType<typeof useCanvas.getState>;

/** Gathers the lines anew only when one of the fields they come from has changed. */
function lineKeeper(): (canvas: CanvasState) => readonly EdgeLine[] {
  // Empty at first, so the first call finds a difference and gathers.
  let known: unknown[] = [];
  let lines: readonly EdgeLine[] = [];
  return (canvas) => {
    const { nodes, filters, showEdges, showWeak } = canvas;
    const edges = visibleEdgesOf(canvas);
    const sources = [nodes, filters, showEdges, showWeak, edges];
    // Compared by identity: a field changed in place would go unnoticed.
    if (sources.some((source, place) => source !== known[place])) {
      const nodeById = new Map<string, CanvasNode>();
      for (const node of nodes) if (filters[node.type]) nodeById.set(node.id, node);
      lines = edgeLines(
        edges.filter(({ weak }) => (weak ? showWeak : showEdges)),
        nodeById,
      );
      known = sources;
    }
    return lines;
  };
}

/** Empty, and as fine as the screen. */
function fitSurface(
  element: HTMLCanvasElement,
  surface: CanvasRenderingContext2D,
  view: Size,
): void {
  const width = Math.round(view.width * devicePixelRatio);
  const height = Math.round(view.height * devicePixelRatio);
  // Setting the width clears the bitmap and resets the surface's state even when the value is the
  // same, so it is set only when it differs.
  if (element.width !== width) element.width = width;
  if (element.height !== height) element.height = height;
  // Makes one unit a CSS pixel again: with a ratio of 1.5, a view 1000 wide has 1500 pixels, yet
  // is drawn on and cleared as 1000.
  surface.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0);
  surface.clearRect(0, 0, view.width, view.height);
}

/** The edges, and the cards that have no element: drawn anew in every frame in which the view moves. */
export function CanvasEdges() {
  const canvas = useRef<HTMLCanvasElement>(null);

  useLayoutEffect(() => {
    const element = canvas.current;
    const surface = element?.getContext("2d");
    if (!element || !surface) return;
    const linesOf = lineKeeper();
    let drawn: unknown[] = [];

    function draw(): void {
      if (!element || !surface) return;
      const state = useCanvas.getState();
      const { nodes, filters, collapsed, viewport, selectedId, selectedEdgeId } = state;
      const { hoveredEdgeId } = useStage.getState();
      const { ids } = shownCards.getState();
      const view = stageSize.getState();
      // Leaves before anything is remembered, so the first call with a width still draws.
      if (view.width === 0) return;
      const colors = groundColors();
      const allLines = linesOf(state);
      const sources = [
        allLines,
        collapsed,
        viewport,
        selectedId,
        selectedEdgeId,
        hoveredEdgeId,
        ids,
        view,
        colors,
      ];
      // Nodes and filters are missing from the sources though the cards depend on them: a change
      // of either makes lineKeeper return a new array, and allLines differs.
      if (sources.every((source, place) => source === drawn[place])) return;
      drawn = sources;

      fitSurface(element, surface, view);
      drawSky(surface, viewport, view, colors);
      const { lines, distinct } = linesInView(allLines, viewport, view, selectedId);
      setPressableLines(distinct);
      const marks = { selectedId: selectedEdgeId, hoveredId: hoveredEdgeId };
      drawEdges(surface, { lines, distinct, viewport, view, colors, ...marks });
      // A card whose id is in ids has its own element and is left to it.
      const isWanted = ({ id, type }: CanvasNode) => filters[type] && !ids.has(id);
      drawCards(surface, { nodes, isWanted, collapsed, viewport, view, colors });
    }

    const stops = [followView(draw), onThemeChange(draw)];
    return () => {
      for (const stop of stops) stop();
      // Leaves no line pressable once the canvas is gone.
      setPressableLines([]);
    };
  }, []);

  return <canvas ref={canvas} className={styles.ground} role="img" aria-label="画布连线" />;
}
