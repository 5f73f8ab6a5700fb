import {
  boundText,
  CANVAS_CONTENT_LIMIT,
  CANVAS_LABEL_LIMIT,
  CANVAS_TEXT_LIMIT,
  CANVAS_TITLE_LIMIT,
  MAX_CANVAS_OPS,
} from "../../../shared/canvas/limits.ts";
import { isFreeNodeType, isStructuralNodeType } from "../../../shared/canvas/nodeTypes.ts";
import { wholeCoord } from "../../../shared/canvas/reach.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import { givenFields } from "../../../shared/patch.ts";
import type {
  CanvasNodeDataPatch,
  CanvasNodePatch,
  CanvasOp,
  CanvasOpName,
} from "../../../shared/types/canvas.ts";
import { asRecord } from "../../base/asRecord.ts";
import { plainName } from "../json.ts";
import { CANVAS_TOOL_DEFS } from "./tools.ts";

type Fields = Record<string, unknown>;

/** Each answers null when the fields make no such operation. */
const BUILDERS: Record<CanvasOpName, (fields: Fields) => CanvasOp | null> = {
  create_node: createNode,
  update_node: updateNode,
  move_node: moveNode,
  delete_node: deleteNode,
  add_edge: addEdge,
  delete_edge: deleteEdge,
};

/** Lets through what the model may do to a canvas, and drops the rest without a word. */
export function sanitizeCanvasOps(value: unknown): CanvasOp[] {
  if (!Array.isArray(value)) return [];
  return value.slice(0, MAX_CANVAS_OPS).flatMap((entry) => {
    if (!isRecord(entry)) return [];
    const { args, ...own } = withKnownNames(entry);
    const name = typeof own.op === "string" ? own.op : own.name;
    // Some models write down a function call: a name and its arguments.
    const fields = isRecord(args) ? { ...withKnownNames(args), ...own } : own;
    return (isCanvasOpName(name) && BUILDERS[name](fields)) || [];
  });
}

const NAMES = new Map(
  CANVAS_TOOL_DEFS.flatMap((tool) => Object.keys(tool.function.parameters.properties))
    .concat("op", "name", "args", "patch")
    .map((name) => [plainName(name), name]),
);

/** "node_id" and "NodeId" are nodeId. */
const withKnownNames = (fields: Fields): Fields =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [NAMES.get(plainName(name)) ?? name, value]),
  );

export function isCanvasOpName(name: unknown): name is CanvasOpName {
  return typeof name === "string" && Object.hasOwn(BUILDERS, name);
}

function createNode({ type, title, content, x, y, model, url }: Fields) {
  const name = clampText(title, CANVAS_TITLE_LIMIT)?.trim();
  const freeType = isStructuralNodeType(type) ? "text" : type;
  if (!name || !isFreeNodeType(freeType)) return null;
  return {
    op: "create_node" as const,
    type: freeType,
    title: name,
    ...givenFields({
      content: clampText(content, CANVAS_CONTENT_LIMIT),
      x: coordIn(x),
      y: coordIn(y),
      model: clampText(model, CANVAS_TITLE_LIMIT) || undefined,
      url: clampText(url) || undefined,
    }),
  };
}

function updateNode(fields: Fields) {
  const nodeId = reference(fields.nodeId);
  if (!nodeId) return null;
  return {
    op: "update_node" as const,
    nodeId,
    ...givenFields({
      title: clampText(fields.title, CANVAS_TITLE_LIMIT),
      content: clampText(fields.content, CANVAS_CONTENT_LIMIT),
      url: clampText(fields.url),
      patch: nodePatch(fields),
    }),
  };
}

/** `note` and `collapsed` may stand beside the patch as well as in it. */
function nodePatch({ patch, note, collapsed }: Fields): CanvasNodePatch | undefined {
  const inner = asRecord(patch);
  const ownNote = clampText(note);
  const hasData = isRecord(inner.data) || ownNote !== undefined;
  const flag = [collapsed, inner.collapsed].find((value) => typeof value === "boolean");
  if (!hasData && flag === undefined) return undefined;
  const data = { ...dataPatch(asRecord(inner.data)), ...givenFields({ note: ownNote }) };
  return { ...(hasData && { data }), ...(flag !== undefined && { collapsed: flag }) };
}

function dataPatch(data: Fields): CanvasNodeDataPatch {
  return givenFields({
    title: clampText(data.title, CANVAS_TITLE_LIMIT),
    content: clampText(data.content, CANVAS_CONTENT_LIMIT),
    url: clampText(data.url),
    note: clampText(data.note),
    model: clampText(data.model, CANVAS_TITLE_LIMIT),
    status: typeof data.status === "string" ? data.status : undefined,
  });
}

function moveNode(fields: Fields) {
  const nodeId = reference(fields.nodeId);
  const x = coordIn(fields.x);
  const y = coordIn(fields.y);
  if (!nodeId || x === undefined || y === undefined) return null;
  return { op: "move_node" as const, nodeId, x, y };
}

function deleteNode(fields: Fields) {
  const nodeId = reference(fields.nodeId);
  return nodeId ? { op: "delete_node" as const, nodeId } : null;
}

function addEdge(fields: Fields) {
  const from = reference(fields.from);
  const to = reference(fields.to);
  if (!from || !to || from === to) return null;
  const label = clampText(fields.label, CANVAS_LABEL_LIMIT) || undefined;
  return { op: "add_edge" as const, from, to, ...givenFields({ label }) };
}

function deleteEdge(fields: Fields) {
  const edgeId = reference(fields.edgeId);
  const from = reference(fields.from);
  const to = reference(fields.to);
  if (!edgeId && !(from && to)) return null;
  return { op: "delete_edge" as const, ...givenFields({ edgeId, from, to }) };
}

function reference(value: unknown): string | undefined {
  return (typeof value === "string" && value.trim()) || undefined;
}

/** Nothing for what is no text. */
export function clampText(value: unknown, limit = CANVAS_TEXT_LIMIT): string | undefined {
  return typeof value === "string" ? boundText(value, limit) : undefined;
}

/** Nothing for what is neither a number nor a text that holds one. */
function coordIn(value: unknown): number | undefined {
  const number = typeof value === "string" && value.trim() ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? wholeCoord(number) : undefined;
}
