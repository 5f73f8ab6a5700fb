import { CANVAS_TITLE_LIMIT } from "../../../../shared/canvas/limits.ts";
import {
  CANVAS_TYPE_TEXT,
  isFreeNodeType,
  isStructuralNodeType,
} from "../../../../shared/canvas/nodeTypes.ts";
import { isRecord } from "../../../../shared/isRecord.ts";
import type {
  CanvasFreeType,
  CanvasNode,
  CanvasNodeData,
} from "../../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "../cardSizes.ts";
import { defaultNodeData, defaultTitle } from "../freeNodes.ts";
import type { Point } from "../geometry.ts";
import { isMediaStatus } from "../mediaNodes.ts";
import { clampCoord, placeFreeNode } from "../placement.ts";
import { composeStoryboardContent, parseStoryboardContent } from "../storyboard.ts";
import { clampText, nameIn, type RawOp } from "./rawOp.ts";
import type { Turn } from "./turn.ts";

export function createNode(turn: Turn, op: RawOp): void {
  const type = typeToCreate(turn, op.type ?? "text");
  if (!type) return;
  const content = clampText(op.content);
  const url = clampText(op.url);
  const data: CanvasNodeData = {
    ...defaultNodeData(type),
    title: clampText(op.title, CANVAS_TITLE_LIMIT) || defaultTitle(type),
    content:
      type === "storyboard" ? composeStoryboardContent(parseStoryboardContent(content)) : content,
    model: clampText(op.model, CANVAS_TITLE_LIMIT),
    priceText: clampText(op.priceText, CANVAS_TITLE_LIMIT),
    ...(url && { url, urlFromModel: true }),
  };
  const id = newId(turn, type);
  turn.nodes.add({ id, type, refId: id, ...placeOf(turn, type, op), data });
  turn.created.push(id);
  turn.createdByType.set(type, (turn.createdByType.get(type) ?? 0) + 1);
}

function typeToCreate({ warnings }: Turn, wanted: unknown): CanvasFreeType | null {
  if (isFreeNodeType(wanted)) return wanted;
  if (isStructuralNodeType(wanted)) {
    warnings.push(`「${CANVAS_TYPE_TEXT[wanted]}」是结构节点，已按文本节点创建`);
    return "text";
  }
  const name = typeof wanted === "string" ? wanted : JSON.stringify(wanted);
  warnings.push(`未知节点类型 ${name}，已跳过`);
  return null;
}

function newId({ nodes, makeId, created }: Turn, type: CanvasFreeType): string {
  const base = makeId(type, created.length + 1);
  let id = base;
  for (let suffix = 1; nodes.withId(id); suffix += 1) id = `${base}_${suffix}`;
  return id;
}

/** A coordinate that is given counts, even on top of another card. */
function placeOf({ nodes }: Turn, type: CanvasFreeType, { x, y }: RawOp): Point {
  const given = { x: finite(x), y: finite(y) };
  const place =
    given.x === undefined || given.y === undefined
      ? placeFreeNode({
          nodes: nodes.all,
          width: NODE_WIDTH[type],
          height: NODE_HEIGHT[type],
          desired: { x: given.x ?? 0, y: given.y ?? 0 },
        })
      : { x: 0, y: 0 };
  return { x: clampCoord(given.x ?? place.x), y: clampCoord(given.y ?? place.y) };
}

function finite(value: unknown): number | undefined {
  return typeof value === "number" && Number.isFinite(value) ? value : undefined;
}

export function updateNode(turn: Turn, op: RawOp): void {
  const node = turn.nodes.find(op.nodeId);
  if (!node) {
    turn.warnings.push(`更新失败：找不到节点 ${nameIn(op.nodeId, "（空）")}`);
    return;
  }
  const patch = isRecord(op.patch) ? op.patch : {};
  const collapsed = typeof patch.collapsed === "boolean" ? patch.collapsed : node.collapsed;
  if (isStructuralNodeType(node.type)) {
    if (typeof patch.collapsed !== "boolean") {
      turn.warnings.push(`「${titleOf(node)}」是结构节点，只支持折叠/展开`);
      return;
    }
    turn.nodes.replace(node, { ...node, collapsed });
    turn.updated += 1;
    return;
  }
  const texts = dataChanges(op, isRecord(patch.data) ? patch.data : {});
  const isOtherAddress = texts.url !== undefined && texts.url !== (node.data?.url ?? "");
  const changes = { ...texts, ...(isOtherAddress && { urlFromModel: true }) };
  const data = { ...node.data, ...changes };
  const isChanged =
    collapsed !== node.collapsed ||
    Object.entries(changes).some(
      ([name, value]) => node.data?.[name as keyof typeof changes] !== value,
    );
  if (!isChanged) return;
  turn.nodes.replace(node, { ...node, data, collapsed });
  turn.updated += 1;
}

/** Fields of the operation itself win over those in its patch. */
function dataChanges(op: RawOp, patch: RawOp): CanvasNodeData {
  const text = (name: keyof CanvasNodeData, limit?: number) => {
    const value = [op[name], patch[name]].find((given) => typeof given === "string");
    return value === undefined ? {} : { [name]: clampText(value, limit) };
  };
  const title = text("title", CANVAS_TITLE_LIMIT);
  const { status, note } = patch;
  return {
    ...(title.title && title),
    ...text("content"),
    ...text("url"),
    ...text("model", CANVAS_TITLE_LIMIT),
    ...text("priceText", CANVAS_TITLE_LIMIT),
    ...(isMediaStatus(status) && { status }),
    ...(typeof note === "string" && { note: clampText(note) }),
  };
}

export function moveNode(turn: Turn, op: RawOp): void {
  const node = turn.nodes.find(op.nodeId);
  if (!node) {
    turn.warnings.push(`移动失败：找不到节点 ${nameIn(op.nodeId, "（空）")}`);
    return;
  }
  const x = clampCoord(finite(op.x) ?? node.x);
  const y = clampCoord(finite(op.y) ?? node.y);
  if (x === node.x && y === node.y) return;
  turn.nodes.replace(node, { ...node, x, y });
  turn.moved += 1;
}

/** The node's links go with it. */
export function deleteNode(turn: Turn, op: RawOp): void {
  const node = turn.nodes.find(op.nodeId);
  if (!node) {
    turn.warnings.push(`删除失败：找不到节点 ${nameIn(op.nodeId, "（空）")}`);
    return;
  }
  if (isStructuralNodeType(node.type)) {
    turn.warnings.push(`「${titleOf(node)}」是结构节点，不能删除（可折叠/过滤）`);
    return;
  }
  turn.nodes.remove(node);
  turn.extraEdges = turn.extraEdges.filter(({ from, to }) => from !== node.id && to !== node.id);
  turn.deleted += 1;
}

function titleOf({ id, data }: CanvasNode): string {
  return data?.title || id;
}
