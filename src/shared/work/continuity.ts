import type { ContinuityEntry, Project } from "../types/project.ts";

type Book = Pick<Project, "volumes" | "continuity">;

/** The entries that count: those of a chapter that was taken out wait for it. */
export function standingEntries({ volumes, continuity }: Book): ContinuityEntry[] {
  const ids = new Set(volumes.flatMap(({ chapters }) => chapters.map(({ id }) => id)));
  return continuity.filter(({ chapterId }) => chapterId === undefined || ids.has(chapterId));
}

export function openEntries(project: Book): ContinuityEntry[] {
  return standingEntries(project).filter(({ status }) => status === "open");
}
