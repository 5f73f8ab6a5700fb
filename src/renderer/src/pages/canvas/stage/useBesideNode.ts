import { useCallback } from "react";
import { COLLAPSED_HEIGHT, NODE_HEIGHT } from "../../../canvas/cardSizes.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { followView } from "./followView.ts";
import { coveredByBars, freeStage } from "./freeStage.ts";
import { NODE_SETTINGS_MARGIN, placeNodeSettings } from "./settingsPlace.ts";

/** What a card's kept text takes of the stage above it, in pixels. */
const KEPT_LINE = 48;

/**
 * Keeps a panel beside its node while view, node and stage move, without rendering it: hand the answer
 * to the panel as its `ref`. Its place, width and greatest height are written to its style, in pixels of
 * the stage, so it wants `position: absolute` and a body that scrolls.
 */
export function useBesideNode(nodeId: string): (panel: HTMLElement) => () => void {
  return useCallback(
    (panel) => {
      const panelHeight = panel.offsetHeight + NODE_SETTINGS_MARGIN;
      return followView(() => {
        const { nodes, collapsed, viewport, kept } = useCanvas.getState();
        const node = nodes.find(({ id }) => id === nodeId);
        const stage = freeStage();
        if (!node || stage.width === 0) return;
        const line = kept.some((one) => one.node.id === nodeId) ? KEPT_LINE / viewport.zoom : 0;
        const height = collapsed[nodeId] ? COLLAPSED_HEIGHT : NODE_HEIGHT[node.type];
        const { left, top, width, maxHeight, above } = placeNodeSettings({
          node: { ...node, y: node.y - line },
          nodeHeight: height + line,
          viewport,
          stage,
          bars: coveredByBars(stage.width),
          panelHeight,
        });
        Object.assign(panel.style, {
          left: `${left}px`,
          // Above its node the panel ends there, however high it is.
          top: above ? "auto" : `${top}px`,
          bottom: above ? `${stage.height - top - maxHeight}px` : "auto",
          width: `${width}px`,
          maxHeight: `${maxHeight}px`,
        });
      });
    },
    [nodeId],
  );
}
