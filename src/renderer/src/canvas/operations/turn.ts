import type { CanvasEdge, CanvasFreeType } from "../../../../shared/types/canvas.ts";
import type { RunningNodes } from "./runningNodes.ts";

/** The canvas while one answer's operations change it, and what there is to tell of them. */
export interface Turn {
  nodes: RunningNodes;
  extraEdges: CanvasEdge[];
  hiddenEdges: string[];
  /** Whether an edge with this id follows from the project. */
  isProjectEdge: (id: string) => boolean;
  makeId: (type: CanvasFreeType, sequence: number) => string;
  /** Ids, the oldest first. */
  created: string[];
  createdByType: Map<CanvasFreeType, number>;
  updated: number;
  moved: number;
  deleted: number;
  linked: number;
  unlinked: number;
  warnings: string[];
}
