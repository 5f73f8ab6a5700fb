import { isStructuralNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasNode } from "../../../shared/types/canvas.ts";
import type { EditedCanvas } from "./edits.ts";
import type { Size } from "./geometry.ts";
import { keptAfter, withWaiting } from "./keptCards.ts";
import { type Asked, applyCanvasOps, type CanvasOpsOutcome } from "./operations/applyCanvasOps.ts";
import { middleOf } from "./viewport.ts";
import { rebuildViews } from "./views.ts";

export interface TurnFeedback
  extends Pick<CanvasOpsOutcome, "labels" | "warnings" | "created" | "applied" | "refusal"> {
  /** Of labels. */
  count: number;
}

export const NO_FEEDBACK: TurnFeedback = {
  labels: [],
  warnings: [],
  created: [],
  applied: 0,
  refusal: "",
  count: 0,
};

/** Applies an answer of the assistant; without changes nothing of it took effect. */
export function takeTurn(
  canvas: EditedCanvas,
  ops: unknown,
  asked?: Asked,
  stage?: Size,
): { changes: Partial<EditedCanvas> | null; feedback: TurnFeedback } {
  const outcome = applyCanvasOps(
    { ...canvas, asked, middle: middleOf(canvas.viewport, stage) },
    ops,
  );
  const { extraEdges, hiddenEdges, labels, warnings, created, applied, refusal } = outcome;
  const feedback = { labels, warnings, created, applied, refusal, count: labels.length };
  if (!outcome.changed && outcome.waiting.length === 0) return { changes: null, feedback };

  const nodes = markPlaced(outcome.nodes, canvas.nodes);
  const collapsed = { ...canvas.collapsed };
  const changed = nodes.filter((node, place) => node !== canvas.nodes[place]);
  for (const { id, collapsed: flag } of changed) {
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
      kept: withWaiting(keptAfter(canvas, nodes), outcome.waiting),
    },
    feedback,
  };
}

/** The project's cards that the answer has moved stay where it put them. */
function markPlaced(nodes: readonly CanvasNode[], before: readonly CanvasNode[]): CanvasNode[] {
  // Only free nodes come and go, and they follow the project's.
  return nodes.map((node, index) => {
    const old = before[index];
    const isMoved = old && old !== node && (old.x !== node.x || old.y !== node.y);
    return isMoved && isStructuralNodeType(node.type) ? { ...node, placed: true } : node;
  });
}
