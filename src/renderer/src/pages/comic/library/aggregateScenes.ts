import type { Project } from "../../../../../shared/types/project.ts";

/** All scenes at one place and time of day. */
export interface AggregatedScene {
  key: string;
  title: string;
  location: string;
  timeOfDay: string;
  synopsis: string;
  characterNames: string[];
  count: number;
  chapterTitles: string[];
}

/** Sorted by place. Texts are those of the first scene; a synopsis may come from a later one. */
export function aggregateScenes({
  volumes,
  characters,
}: Pick<Project, "volumes" | "characters">): AggregatedScene[] {
  const names = new Map(characters.map(({ id, name }) => [id, name]));
  const groups = new Map<string, AggregatedScene>();
  for (const chapter of volumes.flatMap((volume) => volume.chapters)) {
    for (const scene of chapter.scenes) {
      const location = (scene.location || scene.title || "未命名场").trim();
      const timeOfDay = scene.timeOfDay?.trim() ?? "";
      const key = `${location}|${timeOfDay}`.toLowerCase();
      const group = groups.get(key) ?? {
        key,
        title: (scene.title || location).trim(),
        location,
        timeOfDay,
        synopsis: "",
        characterNames: [],
        count: 0,
        chapterTitles: [],
      };
      const present = (scene.characterIds ?? []).flatMap((id) => names.get(id) || []);
      groups.set(key, {
        ...group,
        synopsis: group.synopsis || scene.synopsis || "",
        characterNames: [...new Set([...group.characterNames, ...present])],
        count: group.count + 1,
        chapterTitles: [...new Set([...group.chapterTitles, chapter.title])],
      });
    }
  }
  return [...groups.values()].sort((a, b) => a.key.localeCompare(b.key));
}
