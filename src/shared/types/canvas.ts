import {
  flag,
  id,
  list,
  named,
  number,
  oneOf,
  optional,
  record,
  type TypeOf,
  text,
  textOrNumber,
} from "../shape.ts";

const STRUCTURAL_TYPES = ["chapter", "scene", "shot", "character", "worldbook"] as const;
export type CanvasStructuralType = (typeof STRUCTURAL_TYPES)[number];

const FREE_TYPES = ["text", "script", "storyboard", "image", "video", "audio", "resource"] as const;
export type CanvasFreeType = (typeof FREE_TYPES)[number];

export type CanvasNodeType = CanvasStructuralType | CanvasFreeType;

const mediaStatus = oneOf(["idle", "queued", "generating", "done", "error"], "idle");
export type CanvasMediaStatus = TypeOf<typeof mediaStatus>;

const nodeParams = named(textOrNumber());
export type CanvasNodeParams = TypeOf<typeof nodeParams>;

const nodeData = record({
  title: optional(text()),
  content: optional(text()),
  url: optional(text()),
  /** A model gave the address: nothing is fetched from there unless the creator asks for it. */
  urlFromModel: optional(flag()),
  model: optional(text()),
  priceText: optional(text()),
  status: optional(mediaStatus),
  note: optional(text()),
  params: optional(nodeParams),
});
export interface CanvasNodeData extends TypeOf<typeof nodeData> {}

/** Far beyond any canvas, and still a place that can be drawn. */
const FARTHEST = 1e7;
const coordinate = number(0, { from: -FARTHEST, to: FARTHEST });

const canvasNode = record({
  id: id(),
  type: oneOf([...STRUCTURAL_TYPES, ...FREE_TYPES], "text"),
  /** The project record a structural node shows; a free node's own id. */
  refId: text(({ record }) => String(record.id ?? "")),
  x: coordinate,
  y: coordinate,
  /** Always written on save; a node made since the last load may lack it. */
  collapsed: optional(flag()),
  /** Of structural nodes: the creator or the assistant put it there, so the layout leaves it alone. */
  placed: optional(flag()),
  /** Of chapters: where the layout last began its episode. What stands beside that moves with it. */
  band: optional(record({ x: coordinate, y: coordinate })),
  /** Free nodes only. */
  data: optional(nodeData),
});
export interface CanvasNode extends TypeOf<typeof canvasNode> {}

const canvasEdge = record({
  id: id(),
  from: text(),
  to: text(),
  label: optional(text()),
  /** Only on edges that follow from the project: true from a character to where it appears. */
  weak: optional(flag()),
});
export interface CanvasEdge extends TypeOf<typeof canvasEdge> {}

/** Screen position of the world origin, and the scale. */
const canvasViewport = record({
  x: coordinate,
  y: coordinate,
  zoom: number(1, { from: 0.01, to: 100 }),
});
export interface CanvasViewport extends TypeOf<typeof canvasViewport> {}

export const canvasDoc = record({
  nodes: list(canvasNode),
  edges: list(canvasEdge),
  viewport: canvasViewport,
});
export interface CanvasDoc extends TypeOf<typeof canvasDoc> {}

export interface CanvasCreateNodeOp {
  op: "create_node";
  type: CanvasFreeType;
  title: string;
  content?: string;
  x?: number;
  y?: number;
  model?: string;
  priceText?: string;
  url?: string;
}

export interface CanvasNodeDataPatch {
  title?: string;
  content?: string;
  url?: string;
  note?: string;
  model?: string;
  priceText?: string;
  /** As the model wrote it; checked when the operation is applied. */
  status?: string;
}

export interface CanvasNodePatch {
  data?: CanvasNodeDataPatch;
  collapsed?: boolean;
}

export interface CanvasUpdateNodeOp {
  op: "update_node";
  nodeId: string;
  title?: string;
  content?: string;
  url?: string;
  patch?: CanvasNodePatch;
}

export interface CanvasMoveNodeOp {
  op: "move_node";
  nodeId: string;
  x: number;
  y: number;
}

export interface CanvasDeleteNodeOp {
  op: "delete_node";
  nodeId: string;
}

export interface CanvasAddEdgeOp {
  op: "add_edge";
  from: string;
  to: string;
  label?: string;
}

/** Holds `edgeId`, or both `from` and `to`. */
export interface CanvasDeleteEdgeOp {
  op: "delete_edge";
  edgeId?: string;
  from?: string;
  to?: string;
}

export type CanvasOp =
  | CanvasCreateNodeOp
  | CanvasUpdateNodeOp
  | CanvasMoveNodeOp
  | CanvasDeleteNodeOp
  | CanvasAddEdgeOp
  | CanvasDeleteEdgeOp;

export type CanvasOpName = CanvasOp["op"];

export interface CanvasChatTurn {
  role: "user" | "assistant";
  content: string;
}

/** What the assistant reads of a node. */
export interface CanvasOutlineNode extends Pick<CanvasNode, "id" | "type" | "x" | "y"> {
  data?: Pick<CanvasNodeData, "title" | "model" | "url" | "status">;
}

/** What the assistant reads of a canvas. */
export interface CanvasOutline {
  nodes: CanvasOutlineNode[];
  /** Only their number counts. */
  edges: unknown[];
  /** The assistant doesn't read it. */
  viewport?: CanvasViewport;
}

export interface CanvasChatRequest {
  /** Empty when no project is meant. */
  projectId: string;
  message: string;
  canvas: CanvasOutline;
  history?: CanvasChatTurn[];
  model?: string;
}

export interface CanvasToolCall {
  name: string;
  args: Record<string, unknown>;
}

export interface CanvasChatResult {
  reply: string;
  ops: CanvasOp[];
  toolCalls?: CanvasToolCall[];
}
