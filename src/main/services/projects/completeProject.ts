import { isRecord } from "../../../shared/isRecord.ts";
import { newChapter } from "../../../shared/newChapter.ts";
import type { CharacterCard, Project, Volume } from "../../../shared/types/project.ts";
import { fillMissing } from "../../base/patch.ts";

const PROJECT: Partial<Project> = {
  title: "",
  premise: "",
  target: { volumes: 1, chaptersPerVolume: 3, wordsPerChapter: 2500 },
  characters: [],
  worldbook: [],
  styleBible: { globalStyle: "", cameraLanguage: "", artDirection: "" },
  volumes: [],
  continuity: [],
  artifacts: [],
};

const VOLUME: Partial<Volume> = { title: "", premise: "", chapters: [] };

const CHARACTER: Partial<CharacterCard> = {
  name: "",
  aliases: [],
  role: "supporting",
  profile: "",
  appearance: "",
  variations: [],
  statusNotes: "",
};

/** Files of other hands and other times lack fields that the program counts on. */
export function completeProject(stored: Project, changedAt: string): Project {
  const times = { createdAt: changedAt, updatedAt: changedAt };
  const project = fillMissing(stored, { ...PROJECT, ...times });
  return {
    ...project,
    characters: eachOf(project.characters, (card) => fillMissing(card, CHARACTER)),
    volumes: eachOf(project.volumes, (volume, index) => {
      const whole = fillMissing(volume, { ...VOLUME, order: index + 1 });
      const chapters = eachOf(whole.chapters, (chapter, place) =>
        fillMissing(chapter, newChapter({ id: "", title: "", order: place + 1 })),
      );
      return { ...whole, chapters };
    }),
  };
}

/** What is no list of records stays as it is: nobody knows what it was meant to be. */
function eachOf<T extends object>(list: T[], complete: (record: T, index: number) => T): T[] {
  return Array.isArray(list)
    ? list.map((record, index) => (isRecord(record) ? complete(record, index) : record))
    : list;
}
