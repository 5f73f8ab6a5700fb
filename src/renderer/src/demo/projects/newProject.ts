import type { Project, ProjectInit } from "../../../../shared/types/project.ts";
import { NO_OUTLINE } from "../../../../shared/work/chapterState.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { now } from "../frame/time.ts";
import { uid } from "../frame/uid.ts";

const FIRST_CHAPTERS_AT_MOST = 3;

export function newProject({ kind, title, premise, target }: ProjectInit): Project {
  const createdAt = now();
  const size = { volumes: 1, chaptersPerVolume: 3, wordsPerChapter: 2500, ...target };
  const [volumeTitle, unit] = kind === "novel" ? ["第一卷", "章"] : ["第一季", "集"];
  const count = Math.min(FIRST_CHAPTERS_AT_MOST, size.chaptersPerVolume);
  return {
    id: uid("proj"),
    kind,
    title: title.trim() || "未命名作品",
    premise: premise.trim(),
    target: size,
    characters: [],
    worldbook: [],
    styleBible: { globalStyle: "", cameraLanguage: "", artDirection: "" },
    volumes: [
      {
        id: uid("vol"),
        title: volumeTitle,
        order: 1,
        premise: NO_OUTLINE,
        chapters: Array.from({ length: count }, (_, index) =>
          newChapter({ id: uid("chap"), title: `第${index + 1}${unit}`, order: index + 1 }),
        ),
      },
    ],
    continuity: [],
    artifacts: [],
    createdAt,
    updatedAt: createdAt,
  };
}
