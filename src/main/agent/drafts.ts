import type {
  Chapter,
  CharacterCard,
  CharacterVariation,
  ContinuityEntry,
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

export type ContinuityEntryDraft = Omit<ContinuityEntry, "id" | "chapterRef">;

/** The parser leaves `characterIds` empty; the agent fills it from `characterNames`. */
export type SceneDraft = Omit<Scene, "id" | "order"> & { characterNames: string[] };

/** As with `SceneDraft`, the agent fills `characterIds`. */
export type ShotDraft = Omit<Shot, "id"> & { characterNames: string[] };
