import type { Chapter, Project } from "../../../shared/types/project.ts";
import { trimToBudget } from "./shared.ts";

/** What an episode is split into scenes from: its script, or its plan while there is none. */
export function episodeMaterial({ content, synopsis, beats }: Chapter): string {
  if (content) return trimToBudget(content, 4000);
  return [`梗概：${synopsis}`, "场次概要：", ...beats.map((beat) => `· ${beat}`)].join("\n");
}

/** Numbered by position: the number that the model puts into each shot's "scene". */
export function sceneList(project: Project, chapter: Chapter): string {
  const nameOf = (id: string) => project.characters.find((card) => card.id === id)?.name ?? id;
  return chapter.scenes
    .map(({ title, location, timeOfDay, synopsis, characterIds }, index) => {
      const cast = characterIds.map(nameOf).join("/") || "（待定）";
      return `${index + 1}. ${title}｜${location}·${timeOfDay}｜${synopsis}｜出场：${cast}`;
    })
    .join("\n");
}
