import type { Chapter, Project } from "../../../shared/types/project.ts";
import { noteOnPlan, trimToBudget } from "./shared.ts";

/** As much of a script as is split into scenes at once. */
export const SCRIPT_AT_ONCE = 4000;

/** What an episode is split into scenes from: its script, or its plan while there is none. */
export function episodeMaterial(chapter: Chapter): string {
  const { content, synopsis, beats } = chapter;
  if (content) return trimToBudget(content, SCRIPT_AT_ONCE);
  const heading = `场次概要${noteOnPlan(chapter)}：`;
  return [`梗概：${synopsis}`, heading, ...beats.map((beat) => `· ${beat}`)].join("\n");
}

/** Numbered by position: the number that the model puts into each shot's "scene". */
export function sceneList(project: Project, chapter: Chapter, firstNumber = 1): string {
  const names = new Map(project.characters.map(({ id, name }) => [id, name]));
  return chapter.scenes
    .map(({ title, location, timeOfDay, synopsis, characterIds, uncast = [] }, index) => {
      const cast =
        [...characterIds.flatMap((id) => names.get(id) || []), ...uncast].join("/") || "（待定）";
      return `${firstNumber + index}. ${title}｜${location}·${timeOfDay}｜${synopsis}｜出场：${cast}`;
    })
    .join("\n");
}
