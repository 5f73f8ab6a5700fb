import type { Project } from "../../../shared/types/project.ts";
import { chapterStats } from "../stores/projects/chapterStats.ts";
import { scenePrompt } from "./prompts.ts";

export interface CanvasStats {
  chapters: number;
  scenes: number;
  shots: number;
  characters: number;
  worldbooks: number;
  total: number;
}

/** How many cards a project has for the canvas; a shot counts even where it has no scene. */
export function canvasStats(project: Project): CanvasStats {
  const { chapters, scenes, shots } = chapterStats(project);
  const counts = {
    chapters,
    scenes,
    shots,
    characters: project.characters.length,
    worldbooks: project.worldbook.length,
  };
  return { ...counts, total: Object.values(counts).reduce((sum, count) => sum + count, 0) };
}

/** All scenes at one location; its texts are those of the first scene there. */
export interface SceneAsset {
  id: string;
  location: string;
  timeOfDay: string;
  count: number;
  chapterTitle: string;
  synopsis: string;
  characterNames: string[];
  prompt: string;
}

/** The most used location first. */
export function buildSceneAssets({ kind, volumes, characters }: Project): SceneAsset[] {
  const names = new Map(characters.map(({ id, name }) => [id, name]));
  const assets = new Map<string, SceneAsset>();
  for (const chapter of volumes.flatMap((volume) => volume.chapters)) {
    for (const scene of chapter.scenes) {
      const location = scene.location || "未标地点";
      const asset = assets.get(location) ?? {
        id: `scene-asset-${location}`,
        location,
        timeOfDay: scene.timeOfDay,
        count: 0,
        chapterTitle: chapter.title,
        synopsis: scene.synopsis,
        characterNames: [],
        prompt: scenePrompt(scene, kind),
      };
      asset.count += 1;
      const present = scene.characterIds.flatMap((id) => names.get(id) ?? []);
      asset.characterNames = [...new Set([...asset.characterNames, ...present])];
      assets.set(location, asset);
    }
  }
  return [...assets.values()].sort((a, b) => b.count - a.count);
}
