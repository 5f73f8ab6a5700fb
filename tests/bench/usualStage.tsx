// The same nodes and edges in the usual library, to compare with. It runs inside the window.
import { type Edge, type Node, ReactFlow } from "@xyflow/react";
import { createRoot } from "react-dom/client";

export interface UsualStage {
  nodes: Node[];
  edges: Edge[];
  viewport: { x: number; y: number; zoom: number };
}

Object.assign(window, {
  /** Draws it over the given box; answers how to take it away. */
  showUsualStage({ nodes, edges, viewport }: UsualStage, box: DOMRect): () => void {
    const host = document.createElement("div");
    const { left, top, width, height } = box;
    host.style.cssText = `position:fixed;z-index:900;background:white;left:${left}px;top:${top}px;width:${width}px;height:${height}px`;
    document.body.append(host);
    const root = createRoot(host);
    root.render(
      <ReactFlow
        defaultNodes={nodes}
        defaultEdges={edges}
        defaultViewport={viewport}
        minZoom={0.1}
        maxZoom={2.5}
      />,
    );
    return () => {
      root.unmount();
      host.remove();
    };
  },
});
