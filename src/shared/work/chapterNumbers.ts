import type { Chapter, Project, Volume } from "../types/project.ts";

/** The title that a chapter has from its number alone. */
const NUMBER_AS_TITLE = /^第(\d+)([章集话])$/;

/** After the highest in the volume: no other chapter of it has the number, nor a title made of it. */
export function nextNumber({ chapters }: Volume): number {
  const numbers = chapters.flatMap(({ order, title }) => [
    order,
    Number(NUMBER_AS_TITLE.exec(title)?.[1] ?? 0),
  ]);
  return Math.max(0, ...numbers) + 1;
}

/** A title of the chapter's own stays. */
export function titleAt(title: string, number: number): string {
  return title.replace(NUMBER_AS_TITLE, `第${number}$2`);
}

export function byOrder(a: { order: number }, b: { order: number }): number {
  return a.order - b.order;
}

/** Every chapter in reading order: volumes and chapters by their `order`, however they are stored. */
export function chaptersInReadingOrder({ volumes }: Pick<Project, "volumes">): Chapter[] {
  return volumes.toSorted(byOrder).flatMap(({ chapters }) => chapters.toSorted(byOrder));
}

export const isNumbered = (title: string) => NUMBER_AS_TITLE.test(title);
