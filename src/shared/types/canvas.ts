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

/**
 * Every kind of card, in the order in which they are offered. Those with a content are free: the creator
 * and the assistant make them. The others mirror the project.
 */
export const CARD_KINDS = {
  chapter: { label: "章节" },
  scene: { label: "场" },
  shot: { label: "镜头" },
  character: { label: "角色" },
  worldbook: { label: "世界观" },
  text: { label: "文本", content: "正文" },
  script: { label: "脚本", content: "脚本正文" },
  storyboard: { label: "分镜", content: "[景别]、[运镜]、[画面] 各一行" },
  image: { label: "图片", content: "生成提示词" },
  video: { label: "视频", content: "生成提示词" },
  audio: { label: "音频", content: "生成提示词" },
  resource: { label: "资源", content: "资源说明" },
} as const;

type CardKinds = typeof CARD_KINDS;
export type CanvasNodeType = keyof CardKinds;
export type CanvasFreeType = {
  [K in CanvasNodeType]: CardKinds[K] extends { content: string } ? K : never;
}[CanvasNodeType];
export type CanvasStructuralType = Exclude<CanvasNodeType, CanvasFreeType>;

const mediaStatus = oneOf(["idle", "queued", "generating", "done", "error"], "idle");
export type CanvasMediaStatus = TypeOf<typeof mediaStatus>;

const nodeParams = named(textOrNumber());
export type CanvasNodeParams = TypeOf<typeof nodeParams>;

const nodeData = record({
  title: optional(text()),
  content: optional(text()),
  /** The fingerprint of the content as a model wrote it: every other content is a person's. */
  generated: optional(text()),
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
  type: oneOf(Object.keys(CARD_KINDS) as CanvasNodeType[], "text"),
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
  /** Of a link that went on to a scene's successor: where it goes back to as soon as it can. */
  drawn: optional(record({ from: text(), to: text() })),
});
export interface CanvasEdge extends TypeOf<typeof canvasEdge> {}

/** Screen position of the world origin, and the scale. */
const canvasViewport = record({
  x: coordinate,
  y: coordinate,
  zoom: number(1, { from: 0.01, to: 100 }),
});
export interface CanvasViewport extends TypeOf<typeof canvasViewport> {}

/** What something took from the canvas: a whole card, or as much of its data as was replaced. */
const keptCard = record({
  id: id(),
  node: canvasNode,
  links: list(canvasEdge),
  /** It never stood on the card: the assistant's, beside what was typed meanwhile. */
  isWaiting: optional(flag()),
  /** All that went at once shares it. */
  action: optional(text()),
});
export interface KeptCard extends TypeOf<typeof keptCard> {}

export const canvasDoc = record({
  nodes: list(canvasNode),
  edges: list(canvasEdge),
  viewport: canvasViewport,
  /** The first one to be offered last. */
  kept: optional(list(keptCard)),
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
  url?: string;
}

export interface CanvasNodeDataPatch {
  title?: string;
  content?: string;
  url?: string;
  note?: string;
  model?: string;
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
  /** The title of an episode's volume, where the work has several. */
  volume?: string;
  isSelected?: boolean;
  /** What is written on the card, where the instruction may be about it. */
  text?: string;
  /** There is more of the text. */
  isCutOff?: boolean;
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
  /** The server refused more of it. */
  lacksHistory?: boolean;
  model?: string;
}

export interface CanvasToolCall {
  name: string;
  args: Record<string, unknown>;
}

export interface CanvasChatResult {
  reply: string;
  ops: CanvasOp[];
  /** Nothing came of the wish, and the reply tells why. */
  hasFailed?: boolean;
  /** The server refused what the model was to read: it may take less. */
  isTextRefused?: boolean;
  /** Why there are fewer operations than the wish takes. */
  shortfall?: string;
  toolCalls?: CanvasToolCall[];
}
