import { isRecord } from "../../shared/isRecord.ts";
import type { Chapter, CharacterCard, Project, Volume } from "../../shared/types/project.ts";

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

const CHAPTER: Partial<Chapter> = {
  title: "",
  status: "idea",
  synopsis: "",
  beats: [],
  content: "",
  summary: "",
  wordCount: 0,
  scenes: [],
  shots: [],
};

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
export function completeProject(stored: Project): Project {
  const project = fill(stored, PROJECT);
  return {
    ...project,
    characters: eachOf(project.characters, (card) => fill(card, CHARACTER)),
    volumes: eachOf(project.volumes, (volume, index) => {
      const whole = fill(volume, { ...VOLUME, order: index + 1 });
      const chapters = eachOf(whole.chapters, (chapter, place) =>
        fill(chapter, { ...CHAPTER, order: place + 1 }),
      );
      return { ...whole, chapters };
    }),
  };
}

function fill<T extends object>(record: T, blank: Partial<T>): T {
  const missing = Object.entries(blank).filter(([name]) => record[name as keyof T] == null);
  return missing.length > 0
    ? { ...record, ...structuredClone(Object.fromEntries(missing)) }
    : record;
}

/** What is no list of records stays as it is: nobody knows what it was meant to be. */
function eachOf<T extends object>(list: T[], complete: (record: T, index: number) => T): T[] {
  return Array.isArray(list)
    ? list.map((record, index) => (isRecord(record) ? complete(record, index) : record))
    : list;
}
