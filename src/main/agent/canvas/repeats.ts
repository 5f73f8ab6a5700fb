import { isSame } from "../../../shared/isSame.ts";
import type { CanvasCreateNodeOp, CanvasOp } from "../../../shared/types/canvas.ts";

/** Whether two operations are about the same thing, in whatever words. */
export function isSameAim(one?: CanvasOp, other?: CanvasOp): boolean {
  return one?.op === other?.op && isSame(aimOf(one), aimOf(other));
}

function aimOf(op?: CanvasOp): unknown[] {
  switch (op?.op) {
    case "create_node":
      return [op.type, op.title];
    case "update_node":
      return [op.nodeId, Object.keys({ ...op, ...op.patch })];
    case "move_node":
    case "delete_node":
      return [op.nodeId];
    case "add_edge":
      return [op.from, op.to];
    case "delete_edge":
      return [op.edgeId, op.from, op.to];
    default:
      return [];
  }
}

/** Whether a model that began anew has written the operation before. */
export function isRepeated(op: CanvasOp, earlier: readonly CanvasOp[]): boolean {
  return earlier.some(
    (each) =>
      isSameAim(op, each) &&
      (op.op !== "create_node" || each.op !== "create_node" || isSameCard(op, each)),
  );
}

/** Cards may share a title, and empty ones that have places differ by those. */
function isSameCard(one: CanvasCreateNodeOp, other: CanvasCreateNodeOp): boolean {
  const isPlaced = one.x !== undefined;
  const isSamePlace = isPlaced && one.x === other.x && one.y === other.y;
  return isSamePlace || (one.content === other.content && (!isPlaced || Boolean(one.content)));
}
