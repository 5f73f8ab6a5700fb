export type CanvasStructuralType = "chapter" | "scene" | "shot" | "character" | "worldbook";

export type CanvasFreeType =
  "text" | "script" | "storyboard" | "image" | "video" | "audio" | "resource";

export type CanvasNodeType = CanvasStructuralType | CanvasFreeType;

export type CanvasMediaStatus = "idle" | "queued" | "generating" | "done" | "error";

export type CanvasNodeParams = Record<string, string | number>;

export interface CanvasNodeData {
  title?: string;
  content?: string;
  url?: string;
  model?: string;
  priceText?: string;
  status?: CanvasMediaStatus;
  note?: string;
  params?: CanvasNodeParams;
}

export interface CanvasNode {
  id: string;
  type: CanvasNodeType;
  /** The project record a structural node shows; a free node's own id. */
  refId: string;
  x: number;
  y: number;
  /** Always written on save; a node made since the last load may lack it. */
  collapsed?: boolean;
  /** Free nodes only. */
  data?: CanvasNodeData;
}

export interface CanvasEdge {
  id: string;
  from: string;
  to: string;
  label?: string;
  /** Only on edges that follow from the project: true from a character to where it appears. */
  weak?: boolean;
}

/** Screen position of the world origin, and the scale. */
export interface CanvasViewport {
  x: number;
  y: number;
  zoom: number;
}

export interface CanvasDoc {
  nodes: CanvasNode[];
  edges: CanvasEdge[];
  viewport: CanvasViewport;
}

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
