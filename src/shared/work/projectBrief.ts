import type { Project, ProjectBrief } from "../types/project.ts";
import { openEntries } from "./continuity.ts";

/** What lists show of a project. */
export function briefOf(project: Project): ProjectBrief {
  const { id, kind, title, premise } = project;
  const chapters = project.volumes.flatMap((volume) => volume.chapters);
  const keptPremise = project.replacedPremises?.kept.find((kept) => kept !== premise);
  return {
    id,
    kind,
    title,
    premise,
    ...(keptPremise && { keptPremise }),
    chapterCount: chapters.length,
    wordCount: chapters.reduce((sum, chapter) => sum + chapter.wordCount, 0),
    openEntryCount: openEntries(project).length,
    updatedAt: project.updatedAt,
    createdAt: project.createdAt,
  };
}
