import { applyPatch } from "../patch.ts";
import type { Chapter, Project, ProjectEdit } from "../types/project.ts";

/** Changed fields as they travel: a chapter that is as it was read stays behind. */
export function makeEdit(read: Project, { volumes, ...fields }: Partial<Project>): ProjectEdit {
  const places = new Map(chaptersOf(read).map((chapter, place) => [chapter, place]));
  const sent = volumes?.map((volume) => ({
    ...volume,
    chapters: volume.chapters.map((chapter) => {
      const place = places.get(chapter);
      return place === undefined ? chapter : { id: chapter.id, place };
    }),
  }));
  return { readAt: read.updatedAt, fields, volumes: sent };
}

/** The project's next state; null when what is stored isn't what the edit began with. */
export function withEdit(
  stored: Project,
  { readAt, fields, volumes }: ProjectEdit,
): Project | null {
  if (stored.updatedAt !== readAt) return null;
  const chapters = chaptersOf(stored);
  let isOutdated = false;
  const next = volumes?.map((volume) => ({
    ...volume,
    chapters: volume.chapters.map((sent) => {
      if (!("place" in sent)) return sent;
      const chapter = chapters[sent.place];
      // Another program may have changed the file and left its time as it was.
      if (chapter?.id !== sent.id) isOutdated = true;
      return chapter as Chapter;
    }),
  }));
  return isOutdated ? null : applyPatch(stored, { ...fields, volumes: next });
}

function chaptersOf({ volumes }: Project): Chapter[] {
  return volumes.flatMap(({ chapters }) => chapters);
}
