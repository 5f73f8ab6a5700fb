import type { ProjectKind, ProjectTarget } from "../../../../shared/types/project.ts";

export type IdeaKind = Extract<ProjectKind, "novel" | "short_drama">;

/** How large a work is planned that starts from an idea. */
export const IDEA_TARGETS: Record<IdeaKind, ProjectTarget> = {
  novel: { volumes: 3, chaptersPerVolume: 20, wordsPerChapter: 2500 },
  short_drama: { volumes: 1, chaptersPerVolume: 12, wordsPerChapter: 0, episodeMinutes: 2 },
};
