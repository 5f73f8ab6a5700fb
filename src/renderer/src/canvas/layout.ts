import { NODE_WIDTH } from "./cardSizes.ts";
import type { Point } from "./geometry.ts";
import { groupBy } from "./groupBy.ts";
import type { CardView, StructuralView } from "./viewTypes.ts";

/** Between columns. */
const GAP_X = 64;
/** Between cards in one column. */
const GAP_Y = 48;
const CHAPTER_GAP_Y = 64;

/**
 * Where the project's cards stand by themselves: characters and worldbook in a column of their own, then
 * each chapter level with its first scene and each scene level with its first shot.
 */
export function autoLayout(views: readonly StructuralView[]): Map<string, Point> {
  const positions = new Map<string, Point>();
  /** Stacks the cards from `top` on; answers where the last one ends. */
  function stack(cards: readonly CardView[], x: number, top: number): number {
    let y = top;
    for (const { id, height } of cards) {
      positions.set(id, { x, y });
      y += height + GAP_Y;
    }
    return y - GAP_Y;
  }

  const chapters = views.filter((view) => view.type === "chapter");
  const characters = views.filter((view) => view.type === "character");
  const worldbook = views.filter((view) => view.type === "worldbook");
  const scenesOf = groupBy(
    views.filter((view) => view.type === "scene"),
    ({ chapterId }) => chapterId,
  );
  const shotsOf = groupBy(
    views.filter((view) => view.type === "shot"),
    ({ sceneId }) => sceneId,
  );

  const people = [...characters, ...worldbook];
  stack(people, 0, 0);
  const chapterX = people.length > 0 ? Math.max(...people.map(({ width }) => width)) + GAP_X : 0;
  const sceneX = chapterX + NODE_WIDTH.chapter + GAP_X;
  const shotX = sceneX + NODE_WIDTH.scene + GAP_X;

  let bandTop = 0;
  for (const chapter of chapters) {
    positions.set(chapter.id, { x: chapterX, y: bandTop });
    let bandBottom = bandTop + chapter.height;
    let sceneTop = bandTop;
    for (const scene of scenesOf.get(chapter.refId) ?? []) {
      positions.set(scene.id, { x: sceneX, y: sceneTop });
      const lastShotEnd = stack(shotsOf.get(scene.refId) ?? [], shotX, sceneTop);
      const sceneEnd = Math.max(sceneTop + scene.height, lastShotEnd);
      bandBottom = Math.max(bandBottom, sceneEnd);
      sceneTop = sceneEnd + GAP_Y;
    }
    bandTop = bandBottom + CHAPTER_GAP_Y;
  }
  return positions;
}
