import { CANVAS_LABEL_LIMIT } from "../../../../shared/canvas/limits.ts";
import type { CanvasNode } from "../../../../shared/types/canvas.ts";
import { edgeIdOf } from "../edges.ts";
import { clampText, nameIn, type RawOp } from "./rawOp.ts";
import type { Turn } from "./turn.ts";

const EDGE_ID_LIMIT = 240;

function edgeIdFor(from: CanvasNode, to: CanvasNode): string {
  return edgeIdOf(from.id, to.id).slice(0, EDGE_ID_LIMIT);
}

/** An edge that the project has itself, and that was hidden, shows again. */
export function addEdge(turn: Turn, op: RawOp): void {
  const { extraEdges, hiddenEdges, isProjectEdge, warnings } = turn;
  const from = endOf(turn, op.from);
  const to = endOf(turn, op.to);
  if (!from || !to) {
    const ends = `${nameIn(op.from, "?")} → ${nameIn(op.to, "?")}`;
    warnings.push(`连线失败：端点不存在（${ends}）`);
    return;
  }
  if (from === to) {
    warnings.push("连线失败：不能自连");
    return;
  }
  const id = edgeIdFor(from, to);
  if (hiddenEdges.includes(id)) {
    turn.hiddenEdges = hiddenEdges.filter((hidden) => hidden !== id);
    warnings.push("已恢复此前面隐藏的结构连线");
  } else if (isProjectEdge(id) || extraEdges.some((edge) => edge.id === id)) {
    warnings.push("连线已存在，已跳过");
    return;
  } else {
    const label = clampText(op.label, CANVAS_LABEL_LIMIT);
    turn.extraEdges = [...extraEdges, { id, from: from.id, to: to.id, ...(label && { label }) }];
  }
  turn.linked += 1;
}

/** Of several cards with one title the one that the answer has just made is meant. */
function endOf({ nodes, created }: Turn, key: unknown): CanvasNode | undefined {
  const found = nodes.find(key);
  if (found) return found;
  const made = created.flatMap((id) => nodes.withId(id) ?? []);
  const [named, ...others] = made.filter(({ data }) => data?.title === key);
  return others.length === 0 ? named : undefined;
}

/** A link goes; an edge that follows from the project is hidden. */
export function deleteEdge(turn: Turn, op: RawOp): void {
  const id = edgeMeant(turn, op);
  if (!id) {
    turn.warnings.push("删除连线失败：需要 edgeId 或 from/to");
    return;
  }
  const others = turn.extraEdges.filter((edge) => edge.id !== id);
  if (others.length < turn.extraEdges.length) {
    turn.extraEdges = others;
  } else if (turn.isProjectEdge(id)) {
    turn.hiddenEdges = [...new Set([...turn.hiddenEdges, id])];
  } else {
    turn.warnings.push(`删除连线失败：找不到连线 ${id}`);
    return;
  }
  turn.unlinked += 1;
}

function edgeMeant({ nodes }: Turn, { edgeId, from, to }: RawOp): string {
  const given = typeof edgeId === "string" ? edgeId.trim() : "";
  const [source, target] = [nodes.find(from), nodes.find(to)];
  return given || (source && target ? edgeIdFor(source, target) : "");
}
