import { useShallow } from "zustand/react/shallow";
import { CANVAS_TYPE_TEXT } from "../../../../../../shared/canvas/nodeTypes.ts";
import { type CanvasMediaType, isMediaNodeType } from "../../../../canvas/mediaNodes.ts";
import { useCanvas } from "../../../../canvas/useCanvas.ts";

export interface MediaTarget {
  id: string;
  type: CanvasMediaType;
  title: string;
  content: string;
}

/** The selected node, when a prompt can be written into it; its type may be hidden. */
export function useMediaTarget(): MediaTarget | null {
  return useCanvas(
    useShallow(({ nodes, selectedId }) => {
      const node = selectedId ? nodes.find(({ id }) => id === selectedId) : undefined;
      if (!node || !isMediaNodeType(node.type)) return null;
      const { id, type, data } = node;
      return {
        id,
        type,
        title: data?.title || CANVAS_TYPE_TEXT[type],
        content: data?.content ?? "",
      };
    }),
  );
}
