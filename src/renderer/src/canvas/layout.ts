import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasNode } from "../../../shared/types/canvas.ts";
import { bandAt, bandsOf } from "./bands.ts";
import { NODE_HEIGHT } from "./cardSizes.ts";
import { columnsBeside } from "./columns.ts";
import type { Point } from "./geometry.ts";
import { groupBy } from "./groupBy.ts";
import { takenRoom } from "./takenRoom.ts";
import type { StructuralView } from "./viewTypes.ts";

/** Between cards in one column. */
const GAP = 48;
const CHAPTER_GAP = 64;

/**
 * All nodes of the canvas, each where it belongs. The project's cards stand by themselves: the cast in a
 * column of its own, then each chapter level with its first scene and each scene level with its first
 * shot. What the creator or the assistant placed stays beside its episode, wherever that moves, and the
 * episode's cards go below it. A placed card's own room in its column stays free.
 */
export function layOut(
  views: readonly StructuralView[],
  nodes: readonly CanvasNode[],
): CanvasNode[] {
  const laidOut = layOutOnce(views, nodes);
  // What stood above the first episode may have come down on a new one before it, which gives way now.
  return beginsAnew(views, nodes) ? layOutOnce(views, laidOut) : laidOut;
}

/** Whether there is a new episode before all that were there. */
function beginsAnew(views: readonly StructuralView[], nodes: readonly CanvasNode[]): boolean {
  const bands = bandsOf(nodes);
  const first = views.find(({ type }) => type === "chapter");
  return bands.length > 0 && bands.every(({ id }) => id !== first?.id);
}

function layOutOnce(views: readonly StructuralView[], nodes: readonly CanvasNode[]): CanvasNode[] {
  const shown = new Set(views.map(({ id }) => id));
  const there = nodes.filter(({ id, type }) => isFreeNodeType(type) || shown.has(id));
  const known = new Map(there.map((node) => [node.id, node]));
  const places = new Map<string, Point>();
  const taken = takenRoom();
  const moveCompanions = companions(there, (node, place) => {
    places.set(node.id, place);
    taken.add({ type: node.type, ...place });
  });

  const cast = views.filter(({ type }) => type === "character" || type === "worldbook");
  const columns = columnsBeside(Math.max(0, ...cast.map(({ width }) => width)));
  /** Gives a card its place in its column, from this height down; answers the height. */
  function stand({ id, type }: StructuralView, top: number): number {
    if (known.get(id)?.placed) return top;
    const x = columns[type];
    const y = taken.freeHeight({ type, x, y: top }, GAP);
    places.set(id, { x, y });
    return y;
  }

  const bands = new Map<string, Point>();
  const chapters = views.filter((view) => view.type === "chapter");
  const scenesOf = groupBy(
    views.filter((view) => view.type === "scene"),
    ({ chapterId }) => chapterId,
  );
  const shotsOf = groupBy(
    views.filter((view) => view.type === "shot"),
    ({ sceneId }) => sceneId,
  );
  let bandTop = 0;
  for (const chapter of chapters) {
    const band = moveCompanions(chapter.id, { x: columns.chapter, y: bandTop });
    bands.set(chapter.id, band);
    let sceneTop = stand(chapter, band.y);
    let bandEnd = sceneTop + chapter.height;
    for (const scene of scenesOf.get(chapter.refId) ?? []) {
      let shotTop = stand(scene, sceneTop);
      let sceneEnd = shotTop + scene.height;
      for (const shot of shotsOf.get(scene.refId) ?? []) {
        const shotEnd = stand(shot, shotTop) + shot.height;
        sceneEnd = Math.max(sceneEnd, shotEnd);
        shotTop = shotEnd + GAP;
      }
      bandEnd = Math.max(bandEnd, sceneEnd);
      sceneTop = sceneEnd + GAP;
    }
    bandTop = bandEnd + CHAPTER_GAP;
  }
  let castTop = 0;
  for (const view of cast) castTop = stand(view, castTop) + view.height + GAP;

  return [
    ...views.map(({ id, type, refId, collapsed }) => {
      const node = known.get(id) ?? { id, type, refId, x: 0, y: 0, collapsed, placed: false };
      return nodeAt(node, places.get(id), bands.get(id));
    }),
    ...there
      .filter(({ type }) => isFreeNodeType(type))
      .map((node) => nodeAt(node, places.get(node.id))),
  ];
}

/** One that stays is the very record it was. */
function nodeAt(node: CanvasNode, place: Point = node, band?: Point): CanvasNode {
  const isSame = (a: Point | undefined, b: Point | undefined) => a?.x === b?.x && a?.y === b?.y;
  if (isSame(node, place) && isSame(node.band, band)) return node;
  return { ...node, x: place.x, y: place.y, ...(band && { band }) };
}

/**
 * What was placed, by the episode beside which it stands. `put` hears where each card goes: at once of
 * those beside none, of the others when their episode is moved. Moving one answers where it begins: at
 * the place given, or lower, so that its companions come no nearer to those above.
 */
function companions(
  nodes: readonly CanvasNode[],
  put: (node: CanvasNode, place: Point) => void,
): (chapterId: string, place: Point) => Point {
  const bands = bandsOf(nodes);
  const placed = nodes.filter(({ type, placed }) => placed || isFreeNodeType(type));
  const beside = groupBy(placed, (node) => bandAt(bands, node));
  for (const node of beside.get(undefined) ?? []) put(node, node);

  let free = Number.NEGATIVE_INFINITY;
  return (chapterId, place) => {
    const index = bands.findIndex(({ id }) => id === chapterId);
    const band = bands[index];
    if (!band) return place;
    const begin = { x: place.x, y: Math.max(place.y, free) };
    const by = { x: begin.x - band.x, y: begin.y - band.y };
    const next = (bands[index + 1]?.y ?? Number.POSITIVE_INFINITY) + by.y;
    for (const node of beside.get(band) ?? []) {
      const moved = { x: node.x + by.x, y: node.y + by.y };
      put(node, moved);
      const end = Math.ceil(moved.y + NODE_HEIGHT[node.type]) + CHAPTER_GAP;
      free = Math.max(free, Math.min(end, next));
    }
    return begin;
  };
}
