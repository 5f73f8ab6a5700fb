import type { Chapter } from "../types/project.ts";

/** A chapter that nobody has planned or written yet, apart from the given fields. */
export function newChapter(
  fields: Pick<Chapter, "id" | "title" | "order"> & Partial<Chapter>,
): Chapter {
  const { id, title, order, ...others } = fields;
  return {
    id,
    title,
    order,
    status: "idea",
    synopsis: "",
    beats: [],
    content: "",
    textId: "",
    summary: "",
    wordCount: 0,
    review: null,
    scenes: [],
    shots: [],
    ...others,
  };
}
