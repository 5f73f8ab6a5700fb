import type { CanvasNode } from "../../../shared/types/canvas.ts";

const QUEUED_MS = 2600;

/** Nothing is generated yet: these nodes only stand in the queue for a moment. */
const queued = new Set<string>();

/** `leave` is called when the moment is over. */
export function enterQueue(nodeId: string, leave: () => void): void {
  queued.add(nodeId);
  setTimeout(() => {
    queued.delete(nodeId);
    leave();
  }, QUEUED_MS);
}

/** The nodes as they are to be saved: whoever opens the canvas again must not find them waiting. */
export function outOfQueue(nodes: readonly CanvasNode[]): readonly CanvasNode[] {
  if (queued.size === 0) return nodes;
  return nodes.map((node) =>
    queued.has(node.id) && node.data?.status === "queued"
      ? { ...node, data: { ...node.data, status: "idle" } }
      : node,
  );
}
