/*
 * Draws the provisional link while a link gesture runs. React only mounts and unmounts the layer;
 * followView calls the callback at once and again on frames after a store change, and it writes
 * the geometry straight into the SVG elements. Both stores are read afresh in each call, so a zoom
 * or pan moves the start too.
 */
import { useCallback } from "react";
import { NODE_HEIGHT } from "../../../canvas/cardSizes.ts";
import { linkDraftPath, nodeScreenRect, type Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { followView } from "./followView.ts";
import styles from "./LinkDraftLine.module.css";
import { useStage } from "./useStage.ts";

/** Where links leave a card or arrive at it. */
function portOf(nodeId: string, side: "in" | "out"): Point | null {
  const { nodes, viewport } = useCanvas.getState();
  const node = nodes.find(({ id }) => id === nodeId);
  if (!node) return null;
  const { x, y, width, height } = nodeScreenRect(node, NODE_HEIGHT[node.type], viewport);
  // A card at x 100, y 50, 200 wide and 80 high on screen has its output at (300, 90).
  return { x: side === "in" ? x : x + width, y: y + height / 2 };
}

/** The link that is being drawn; the wheel may move its start meanwhile. */
export function LinkDraftLine() {
  const isLinking = useStage(({ link }) => link !== null);
  const draw = useCallback(
    (layer: SVGSVGElement) =>
      followView(() => {
        const { link } = useStage.getState();
        const start = link && portOf(link.fromId, "out");
        if (!start) return;
        // Snaps to the target's input; without a target, or when its node isn't found, the end
        // stays at the pointer.
        const end = (link.targetId && portOf(link.targetId, "in")) || link.to;
        layer.dataset.target = link.targetId ? "true" : "false";
        layer.querySelector("path")?.setAttribute("d", linkDraftPath(start, end));
        const dot = layer.querySelector("circle");
        dot?.setAttribute("cx", String(end.x));
        dot?.setAttribute("cy", String(end.y));
        dot?.setAttribute("r", link.targetId ? "6" : "4");
      }),
    [],
  );
  return (
    isLinking && (
      <svg ref={draw} className={styles.draft} aria-hidden>
        <path />
        <circle />
      </svg>
    )
  );
}
