/*
 * Counts a work's characters, scenes, props and shots. The chapter passed in matters for the shots
 * alone; the rest comes from the whole project.
 */
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { chapterStats } from "../../../stores/projects/chapterStats.ts";
import { filmProps, SCRIPT_PROP_KEYWORDS } from "../../../stores/projects/filmProps.ts";

export interface ScriptStats {
  characters: number;
  /** The same place and title in several chapters count once. */
  scenes: number;
  props: number;
  /** Of the chapter; without one, of the whole work. */
  shots: number;
}

export function countScriptStats(project: Project, chapter: Chapter | null): ScriptStats {
  const nameOf = (text: string | undefined) => (text ?? "").trim().toLowerCase();
  // Place and title form one key, trimmed and in lower case, for the set below to count once. A
  // scene with neither gives "|" and is left out.
  const scenes = project.volumes
    .flatMap((volume) => volume.chapters)
    .flatMap((each) => each.scenes ?? [])
    .map(({ location, title }) => `${nameOf(location)}|${nameOf(title)}`)
    .filter((key) => key !== "|");
  return {
    characters: project.characters.length,
    scenes: new Set(scenes).size,
    props: filmProps(project.worldbook, SCRIPT_PROP_KEYWORDS).length,
    shots: chapter ? (chapter.shots?.length ?? 0) : chapterStats(project).shots,
  };
}
