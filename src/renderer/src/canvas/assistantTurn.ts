import type { EditedCanvas } from "./edits.ts";
import { applyCanvasOps, type CanvasOpsOutcome } from "./operations/applyCanvasOps.ts";
import { rebuildViews } from "./views.ts";

/** The canvas as it was before the assistant's last turn. */
export type UndoSnapshot = Pick<EditedCanvas, "nodes" | "extraEdges" | "hiddenEdges" | "collapsed">;

export interface TurnFeedback
  extends Pick<CanvasOpsOutcome, "labels" | "warnings" | "created" | "applied"> {
  /** Of labels. */
  count: number;
}

export const NO_FEEDBACK: TurnFeedback = {
  labels: [],
  warnings: [],
  created: [],
  applied: 0,
  count: 0,
};

interface TurnChanges extends Partial<EditedCanvas> {
  undo: UndoSnapshot;
}

/** Applies an answer of the assistant; without changes nothing of it took effect. */
export function takeTurn(
  canvas: EditedCanvas,
  ops: unknown,
): { changes: TurnChanges | null; feedback: TurnFeedback } {
  const outcome = applyCanvasOps(canvas, ops);
  const { nodes, extraEdges, hiddenEdges, labels, warnings, created, applied } = outcome;
  const feedback = { labels, warnings, created, applied, count: labels.length };
  if (!outcome.changed) return { changes: null, feedback };

  const collapsed = { ...canvas.collapsed };
  for (const { id, collapsed: flag } of nodes) {
    if (flag !== undefined && flag !== (collapsed[id] === true)) collapsed[id] = flag;
  }
  return {
    changes: {
      nodes,
      extraEdges,
      hiddenEdges,
      collapsed,
      views: rebuildViews(canvas.structuralViews, nodes, collapsed),
      selectedId: created.at(-1) ?? canvas.selectedId,
      selectedEdgeId: null,
      // Records are never written to, so the old ones can stay as they are.
      undo: {
        nodes: canvas.nodes,
        extraEdges: canvas.extraEdges,
        hiddenEdges: canvas.hiddenEdges,
        collapsed: canvas.collapsed,
      },
    },
    feedback,
  };
}

/** Everything as it was before that turn, whatever has changed since. */
export function undoTurn(canvas: EditedCanvas, undo: UndoSnapshot): Partial<EditedCanvas> {
  return {
    ...undo,
    views: rebuildViews(canvas.structuralViews, undo.nodes, undo.collapsed),
    selectedEdgeId: null,
  };
}
