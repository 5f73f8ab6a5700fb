import type { CanvasNodeData } from "../../../../../../shared/types/canvas.ts";
import { useCanvas } from "../../../../canvas/useCanvas.ts";

const QUEUED_MS = 2600;

/** Nothing is generated yet: the node stands in the queue for a moment, unless its status changes. */
export function queueNode(id: string, settings: CanvasNodeData = {}): void {
  const { updateNodeData } = useCanvas.getState();
  updateNodeData(id, { ...settings, status: "queued" });
  setTimeout(() => {
    const node = useCanvas.getState().nodes.find((candidate) => candidate.id === id);
    if (node?.data?.status === "queued") updateNodeData(id, { status: "idle" });
  }, QUEUED_MS);
}
