import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasEdge, CanvasNode, CanvasNodeData } from "../../../shared/types/canvas.ts";
import type { EditedCanvas } from "./edits.ts";
import type { Point } from "./geometry.ts";
import { isOwn, keptAfter } from "./keptCards.ts";
import { layOut } from "./layout.ts";
import { outOfQueue } from "./queue.ts";
import { rebuildViews } from "./views.ts";

/** Records are never written to, so those of an earlier time can stay as they are. */
type CanvasMoment = Pick<EditedCanvas, "nodes" | "extraEdges" | "hiddenEdges" | "collapsed">;

/** A change that can be taken back: the canvas before and after it. */
export interface CanvasStep {
  before: CanvasMoment;
  after: CanvasMoment;
}

function momentOf({ nodes, extraEdges, hiddenEdges, collapsed }: CanvasMoment): CanvasMoment {
  // Nobody would end the waiting of a card that comes back.
  return { nodes: outOfQueue(nodes), extraEdges, hiddenEdges, collapsed };
}

export function stepBetween(before: CanvasMoment, after: CanvasMoment): CanvasStep {
  return { before: momentOf(before), after: momentOf(after) };
}

/**
 * What the step changed becomes what it was; what has been changed since stays as it is now. Only a text
 * that it had replaced comes back in any case: what was typed there since is kept beside it.
 */
export function takeBack(
  canvas: EditedCanvas,
  { before, after }: CanvasStep,
): Partial<EditedCanvas> {
  const inPlace = (moment: CanvasMoment) => ({
    ...moment,
    nodes: layOut(canvas.structuralViews, moment.nodes),
  });
  const step = isLaidOutSince(canvas.nodes, after)
    ? { before: inPlace(before), after: inPlace(after) }
    : { before, after };
  const nodes = nodesWithout(canvas.nodes, step);
  const collapsed = fieldsWithout(canvas.collapsed, step.before.collapsed, step.after.collapsed);
  return {
    nodes,
    collapsed,
    extraEdges: linksWithout(canvas.extraEdges, step, nodes),
    hiddenEdges: hiddenWithout(canvas.hiddenEdges, step),
    views: rebuildViews(canvas.structuralViews, nodes, collapsed),
    selectedEdgeId: null,
    // Nobody who takes back what a model wrote wants it offered again.
    kept: keptAfter(canvas, nodes, isOwn),
  };
}

/** Whether the project's cards stand elsewhere by now, and with them what is beside them. */
function isLaidOutSince(now: readonly CanvasNode[], after: CanvasMoment): boolean {
  const then = new Map(after.nodes.map((node) => [node.id, node]));
  return now.some((node) => {
    const earlier = then.get(node.id);
    if (!earlier || isFreeNodeType(node.type)) return false;
    return !isSamePlace(node.band, earlier.band) || (!node.placed && !isSamePlace(node, earlier));
  });
}

function isSamePlace(a: Point | undefined, b: Point | undefined): boolean {
  return a?.x === b?.x && a?.y === b?.y;
}

/** Whether nodes that the step made were written in since: taking it back takes that along. */
export function takesWriting(nodes: readonly CanvasNode[], { before, after }: CanvasStep): boolean {
  const old = new Set(before.nodes.map(({ id }) => id));
  const made = new Map(after.nodes.filter(({ id }) => !old.has(id)).map((node) => [node.id, node]));
  const textOf = ({ data }: CanvasNode) => JSON.stringify({ ...data, status: "" });
  return nodes.some((node) => {
    const first = made.get(node.id);
    return first !== undefined && first.data !== node.data && textOf(first) !== textOf(node);
  });
}

function nodesWithout(now: readonly CanvasNode[], { before, after }: CanvasStep): CanvasNode[] {
  const earlier = new Map(before.nodes.map((node) => [node.id, node]));
  const later = new Map(after.nodes.map((node) => [node.id, node]));
  const nodes = now.flatMap((node) => {
    const [was, became] = [earlier.get(node.id), later.get(node.id)];
    if (!became || was === became) return node;
    return was ? nodeWithout(node, was, became) : [];
  });
  const there = new Set(now.map(({ id }) => id));
  for (const [place, node] of before.nodes.entries()) {
    if (later.has(node.id) || there.has(node.id)) continue;
    const previous = before.nodes[place - 1]?.id;
    nodes.splice(nodes.findIndex(({ id }) => id === previous) + 1, 0, node);
  }
  return nodes;
}

function nodeWithout(now: CanvasNode, was: CanvasNode, became: CanvasNode): CanvasNode {
  const { x, y, placed, band } = isSamePlace(now, became) ? was : now;
  return {
    ...now,
    x,
    y,
    ...(placed !== undefined && { placed }),
    ...(band && { band }),
    collapsed: now.collapsed === became.collapsed ? was.collapsed : now.collapsed,
    ...(now.data && { data: dataWithout(now.data, was.data, became.data) }),
  };
}

function dataWithout(
  now: CanvasNodeData,
  was: CanvasNodeData = {},
  became: CanvasNodeData = {},
): CanvasNodeData {
  const texts = (["content", "note"] as const).filter(
    (name) => was[name]?.trim() && was[name] !== became[name],
  );
  const data = {
    ...fieldsWithout(now, was, became),
    ...Object.fromEntries(texts.map((name) => [name, was[name]])),
  };
  // Who gave an address goes with it.
  return data.url === now.url ? data : { ...data, urlFromModel: was.urlFromModel };
}

function fieldsWithout<T extends object>(now: T, was: T, became: T): T {
  const changed = (Object.keys({ ...was, ...became }) as (keyof T)[]).filter(
    (name) => was[name] !== became[name] && now[name] === became[name],
  );
  if (changed.length === 0) return now;
  const fields = { ...now };
  for (const name of changed) {
    if (name in was) fields[name] = was[name];
    else delete fields[name];
  }
  return fields;
}

function linksWithout(
  now: readonly CanvasEdge[],
  { before, after }: CanvasStep,
  nodes: readonly CanvasNode[],
): CanvasEdge[] {
  const idsOf = (records: readonly { id: string }[]) => new Set(records.map(({ id }) => id));
  const made = new Set(after.extraEdges.filter((edge) => !before.extraEdges.includes(edge)));
  // A node that goes takes along what was linked to it since.
  const old = idsOf(before.nodes);
  const gone = idsOf(after.nodes.filter(({ id }) => !old.has(id)));
  const present = idsOf([...now, ...after.extraEdges]);
  const there = idsOf(nodes);
  return [
    ...now.filter((edge) => !made.has(edge) && !gone.has(edge.from) && !gone.has(edge.to)),
    ...before.extraEdges.filter(
      ({ id, from, to }) => !present.has(id) && there.has(from) && there.has(to),
    ),
  ];
}

function hiddenWithout(now: readonly string[], { before, after }: CanvasStep): string[] {
  const hidden = after.hiddenEdges.filter((id) => !before.hiddenEdges.includes(id));
  const shown = before.hiddenEdges.filter((id) => !after.hiddenEdges.includes(id));
  return [...new Set([...now, ...shown])].filter((id) => !hidden.includes(id));
}
