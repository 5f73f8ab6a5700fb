import type { CanvasEdge, CanvasNode, CanvasViewport } from "../../../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import { bendOf, type Point, type Size } from "../../../canvas/geometry.ts";
import { type Curve, isNearCurve } from "./curve.ts";

/** From the tree, drawn by someone, or from a character to where it appears. */
export type EdgeKind = "plain" | "link" | "weak";

/** An edge between two cards that are shown, in the world. It leaves to the right and arrives so too. */
export interface EdgeLine {
  id: string;
  from: string;
  to: string;
  kind: EdgeKind;
  /** Somebody drew it; the others follow from the project. */
  isOwn: boolean;
  label: string;
  startX: number;
  startY: number;
  endX: number;
  endY: number;
  bend: number;
  /** Among all lines. */
  place: number;
}

export function edgeLines(
  edges: readonly CanvasEdge[],
  nodeById: ReadonlyMap<string, CanvasNode>,
): EdgeLine[] {
  const lines: EdgeLine[] = [];
  for (const { id, from, to, weak, label } of edges) {
    const source = nodeById.get(from);
    const target = nodeById.get(to);
    if (!source || !target) continue;
    const startX = source.x + NODE_WIDTH[source.type];
    const text = weak ? "" : (label?.trim() ?? "");
    lines.push({
      id,
      from,
      to,
      kind: weak ? "weak" : text ? "link" : "plain",
      isOwn: weak === undefined,
      label: text,
      startX,
      startY: source.y + NODE_HEIGHT[source.type] / 2,
      endX: target.x,
      endY: target.y + NODE_HEIGHT[target.type] / 2,
      bend: bendOf(startX, target.x),
      place: lines.length,
    });
  }
  return lines;
}

/** More lines of the tree that only pass through the view would be a hatching. */
const MOST_PASSING = 400;

/** Stage pixels that characters' lines need beside each other, where they can't all be followed. */
const WEAK_SPACING = 12;
const FEWEST_WEAK = 12;

/** Beyond so many lines none can be told from its neighbours. */
const MOST_DISTINCT = 250;

export interface ShownLines {
  lines: readonly EdgeLine[];
  /** Those that can be told apart, by eye and by pointer. */
  distinct: readonly EdgeLine[];
}

/**
 * The lines that are drawn: all that somebody drew, that arrive in the view or belong to the selected
 * card. Where too many others run through the view to be followed there is a share of them, always the
 * same one while the view moves. What a character has to do with a long work is a bundle of thousands:
 * of its lines so many are drawn as have room beside each other.
 */
export function linesInView(
  lines: readonly EdgeLine[],
  viewport: CanvasViewport,
  view: Size,
  selectedId: string | null = null,
): ShownLines {
  const left = -viewport.x / viewport.zoom;
  const top = -viewport.y / viewport.zoom;
  const right = left + view.width / viewport.zoom;
  const bottom = top + view.height / viewport.zoom;
  const isInside = (x: number, y: number) => x >= left && x <= right && y >= top && y <= bottom;

  const ending: EdgeLine[] = [];
  const ofSelected: EdgeLine[] = [];
  const passing: EdgeLine[] = [];
  const weakLeaving: EdgeLine[] = [];
  const weakPassing: EdgeLine[] = [];
  let [bundleLeft, bundleRight] = [right, left];
  for (const line of lines) {
    const { startX, startY, endX, endY, bend, kind, isOwn, from, to } = line;
    if (Math.min(startY, endY) > bottom || Math.max(startY, endY) < top) continue;
    if (Math.min(startX, endX - bend) > right || Math.max(startX + bend, endX) < left) continue;
    if (isOwn || isInside(endX, endY)) ending.push(line);
    else if (from === selectedId || to === selectedId) ofSelected.push(line);
    else if (kind !== "weak") (isInside(startX, startY) ? ending : passing).push(line);
    else {
      (isInside(startX, startY) ? weakLeaving : weakPassing).push(line);
      bundleLeft = Math.min(bundleLeft, Math.max(left, startX));
      bundleRight = Math.max(bundleRight, Math.min(right, endX));
    }
  }
  const bundleWidth = (bundleRight - bundleLeft) * viewport.zoom;
  const mostWeak = Math.max(FEWEST_WEAK, bundleWidth / WEAK_SPACING);
  const all = [
    ...shareOf(weakPassing, mostWeak),
    ...shareOf(weakLeaving, mostWeak),
    ...shareOf(passing, MOST_PASSING),
    ...ofSelected,
    ...ending,
  ];
  const own = ending.filter(({ isOwn }) => isOwn);
  const distinct = [all, ending, own].find(({ length }) => length <= MOST_DISTINCT) ?? [];
  return { lines: all, distinct };
}

/** Each second, each fourth … of the lines, whichever they are in this view. */
function shareOf(lines: EdgeLine[], most: number): EdgeLine[] {
  if (lines.length <= most) return lines;
  let share = 1;
  while (lines.length / share > most) share *= 2;
  return lines.filter(({ place }) => place % share === 0);
}

/** On the stage. */
export function curveOf(
  { startX, startY, endX, endY, bend }: EdgeLine,
  { x, y, zoom }: CanvasViewport,
): Curve {
  const [fromX, fromY, toX, toY] = [
    x + startX * zoom,
    y + startY * zoom,
    x + endX * zoom,
    y + endY * zoom,
  ];
  const pull = bend * zoom;
  return [fromX, fromY, fromX + pull, fromY, toX - pull, toY, toX, toY];
}

/** Half the width of the band in which a line can be pressed. */
const REACH = 8;

/** The line under the pointer, the uppermost one. */
export function lineAt(
  lines: readonly EdgeLine[],
  point: Point,
  viewport: CanvasViewport,
): EdgeLine | undefined {
  return lines.findLast((line) => isNearCurve(curveOf(line, viewport), point, REACH));
}
