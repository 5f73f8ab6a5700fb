import { isRecord } from "./isRecord.ts";
import type { Project, ProjectBrief } from "./types/project.ts";

/** What lists show of a project. */
export function briefOf({ id, kind, title, premise, ...project }: Project): ProjectBrief {
  const chapters = project.volumes.flatMap((volume) => volume.chapters);
  const [keptPremise] = project.replacedPremises?.kept ?? [];
  const entries = Array.isArray(project.continuity) ? project.continuity : [];
  return {
    id,
    kind,
    title,
    premise,
    ...(keptPremise && { keptPremise }),
    chapterCount: chapters.length,
    wordCount: chapters.reduce((sum, chapter) => sum + chapter.wordCount, 0),
    openEntryCount: entries.filter((entry) => isRecord(entry) && entry.status === "open").length,
    updatedAt: project.updatedAt,
    createdAt: project.createdAt,
  };
}
