import type { Reach } from "../../../../shared/canvas/reach.ts";
import type {
  CanvasEdge,
  CanvasFreeType,
  CanvasNode,
  KeptCard,
} from "../../../../shared/types/canvas.ts";
import type { Point } from "../geometry.ts";
import type { CardText } from "../keptCards.ts";
import type { RunningNodes } from "./runningNodes.ts";

/** The canvas while one answer's operations change it, and what there is to tell of them. */
export interface Turn {
  nodes: RunningNodes;
  extraEdges: CanvasEdge[];
  hiddenEdges: string[];
  /** Whether an edge with this id follows from the project. */
  isProjectEdge: (id: string) => boolean;
  /** Which of the node's texts the creator has written since the assistant was asked. */
  typedSince: (node: CanvasNode) => CardText[];
  /** Whether the node has a content that the assistant wasn't told whole. */
  isUnread: (node: CanvasNode) => boolean;
  reach: Reach;
  makeId: (type: CanvasFreeType, sequence: number) => string;
  /** Ids, the oldest first. */
  created: string[];
  createdByType: Map<CanvasFreeType, number>;
  /** New nodes that still need a place, by id, with what is given of it. */
  unplaced: Map<string, Partial<Point>>;
  updated: number;
  moved: number;
  deleted: number;
  linked: number;
  unlinked: number;
  warnings: string[];
  /** Texts that found others typed in their place. */
  waiting: KeptCard[];
  /** Whose content the assistant would have replaced without having read it. */
  unread: CanvasNode[];
}
