import { randomCharacters } from "../../shared/randomCharacters.ts";
import type {
  Chapter,
  CharacterCard,
  CharacterVariation,
  ContinuityEntry,
  Project,
  Scene,
  Shot,
  Volume,
  WorldbookEntry,
} from "../../shared/types/project.ts";

/** Records as read from a model's reply, before they get their ids. */
export type VolumeDraft = Pick<Volume, "title" | "premise">;

export type ChapterOutlineDraft = Pick<Chapter, "title" | "synopsis" | "beats">;

export type VariationDraft = Omit<CharacterVariation, "id">;

export type CharacterCardDraft = Omit<CharacterCard, "id" | "variations"> & {
  variations: VariationDraft[];
};

export type WorldbookEntryDraft = Omit<WorldbookEntry, "id">;

export type ContinuityEntryDraft = Omit<
  ContinuityEntry,
  "id" | "chapterRef" | "chapterId" | "textId"
>;

/** The parser leaves `characterIds` empty; the agent fills it from `characterNames`. */
export type SceneDraft = Omit<Scene, "id" | "order"> & { characterNames: string[] };

/** As with `SceneDraft`, the agent fills `characterIds`. */
export type ShotDraft = Omit<Shot, "id"> & { characterNames: string[] };

/** A short id: the prefix, the time in base 36, six random characters. */
export function uid(prefix = ""): string {
  return prefix + Date.now().toString(36) + randomCharacters(6);
}

export function toCharacterCard({ variations, ...draft }: CharacterCardDraft): CharacterCard {
  const looks = variations.map((variation) => ({ id: uid("var_"), ...variation }));
  return { id: uid("char_"), ...draft, variations: looks };
}

export function toWorldbookEntry(draft: WorldbookEntryDraft): WorldbookEntry {
  return { id: uid("wb_"), ...draft };
}

export function toContinuityEntry(
  { resolvedAt, ...draft }: ContinuityEntryDraft,
  { id, title, textId }: Pick<Chapter, "id" | "title"> & Partial<Pick<Chapter, "textId">>,
): ContinuityEntry {
  return {
    id: uid("ct_"),
    chapterRef: title,
    chapterId: id,
    ...(textId && { textId }),
    ...draft,
    ...(resolvedAt && { resolvedAt }),
  };
}

export function toScene({ characterNames: _, ...draft }: SceneDraft, order: number): Scene {
  return { id: uid("sc_"), order, ...draft, title: draft.title || `场${order}` };
}

export function toShot({ characterNames: _, ...draft }: ShotDraft, order: number): Shot {
  return { id: uid("shot_"), ...draft, order };
}

const IDEOGRAPH_OR_WORD = /[\u3400-\u4dbf\u4e00-\u9fff]|[A-Za-z0-9]+(?:['\u2019-][A-Za-z0-9]+)*/g;

/** How much a draft says: ideographs plus Latin or digit words. What is shown is `countNonBlank`. */
export function countChineseWords(text: string | null | undefined): number {
  return text?.match(IDEOGRAPH_OR_WORD)?.length ?? 0;
}

export function limitEnglishWords(text: string | null | undefined, max: number): string {
  const trimmed = text?.trim() ?? "";
  const words = trimmed.split(/\s+/);
  return words.length <= max ? trimmed : words.slice(0, max).join(" ");
}

export function locateChapter(
  project: Project,
  chapterId: string,
): { volume: Volume; chapter: Chapter } | null {
  for (const volume of project.volumes) {
    const chapter = volume.chapters.find((candidate) => candidate.id === chapterId);
    if (chapter) return { volume, chapter };
  }
  return null;
}
