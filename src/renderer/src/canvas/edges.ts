import type { CanvasEdge } from "../../../shared/types/canvas.ts";
import { nodeIdOf } from "./projectViews.ts";
import type { StructuralView } from "./viewTypes.ts";

export function edgeIdOf(from: string, to: string): string {
  return `e-${from}__${to}`;
}

/**
 * The edges that follow from the project: chapter to scene, scene to shot, then each character to its
 * scenes and shots.
 */
export function buildCanvasEdges(views: readonly StructuralView[]): CanvasEdge[] {
  const scenes = views.filter((view) => view.type === "scene");
  const shots = views.filter((view) => view.type === "shot");
  const appearances = new Map<string, string[]>();
  for (const { id, entity } of [...scenes, ...shots]) {
    for (const characterId of entity.characterIds) {
      const places = appearances.get(characterId);
      if (places) places.push(id);
      else appearances.set(characterId, [id]);
    }
  }

  const edges = new Map<string, CanvasEdge>();
  const connect = (from: string, to: string, weak: boolean) => {
    const id = edgeIdOf(from, to);
    if (!edges.has(id)) edges.set(id, { id, from, to, weak });
  };
  for (const { id, chapterId } of scenes) connect(nodeIdOf("chapter", chapterId), id, false);
  for (const { id, sceneId } of shots) connect(nodeIdOf("scene", sceneId), id, false);
  for (const { id, type, refId } of views) {
    if (type !== "character") continue;
    for (const place of appearances.get(refId) ?? []) connect(id, place, true);
  }
  return [...edges.values()];
}
