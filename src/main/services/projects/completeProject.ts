import { isRecord } from "../../../shared/isRecord.ts";
import { newChapter } from "../../../shared/newChapter.ts";
import type {
  Chapter,
  CharacterCard,
  ContinuityEntry,
  Project,
  Scene,
  Shot,
  Volume,
  WorldbookEntry,
} from "../../../shared/types/project.ts";
import { fillMissing } from "../../base/patch.ts";

const TARGET: Project["target"] = { volumes: 1, chaptersPerVolume: 3, wordsPerChapter: 2500 };

const STYLE_BIBLE: Project["styleBible"] = {
  globalStyle: "",
  cameraLanguage: "",
  artDirection: "",
};

const PROJECT: Partial<Project> = {
  title: "",
  premise: "",
  target: TARGET,
  characters: [],
  worldbook: [],
  styleBible: STYLE_BIBLE,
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

const WORLDBOOK_ENTRY: Partial<WorldbookEntry> = { key: "", content: "" };

const CONTINUITY_ENTRY: Partial<ContinuityEntry> = {
  type: "event",
  chapterRef: "",
  description: "",
  status: "open",
};

const SCENE: Partial<Scene> = {
  title: "",
  location: "",
  timeOfDay: "",
  synopsis: "",
  characterIds: [],
};

const SHOT: Partial<Shot> = {
  sceneId: "",
  shotSize: "MS",
  cameraMovement: "static",
  actionSummary: "",
  dialogue: "",
  characterIds: [],
  durationSec: 4,
  mediaType: "live",
};

/** Files of other hands and other times lack fields that the program counts on. */
export function completeProject(stored: Project, changedAt: string): Project {
  const times = { createdAt: changedAt, updatedAt: changedAt };
  const project = fillMissing(stored, { ...PROJECT, ...times });
  return {
    ...project,
    target: fillMissing(project.target, TARGET),
    styleBible: fillMissing(project.styleBible, STYLE_BIBLE),
    characters: eachOf(project.characters, (card) => fillMissing(card, CHARACTER)),
    worldbook: eachOf(project.worldbook, (entry) => fillMissing(entry, WORLDBOOK_ENTRY)),
    continuity: eachOf(project.continuity, (entry) => fillMissing(entry, CONTINUITY_ENTRY)),
    volumes: eachOf(project.volumes, (volume, index) => {
      const whole = fillMissing(volume, { ...VOLUME, order: index + 1 });
      return { ...whole, chapters: eachOf(whole.chapters, completeChapter) };
    }),
  };
}

function completeChapter(stored: Chapter, place: number): Chapter {
  const chapter = fillMissing(stored, newChapter({ id: "", title: "", order: place + 1 }));
  return {
    ...chapter,
    scenes: eachOf(chapter.scenes, (scene, index) =>
      fillMissing(scene, { ...SCENE, order: index + 1 }),
    ),
    shots: eachOf(chapter.shots, (shot, index) =>
      // Without any prompt the action stands for it.
      fillMissing(shot, { ...SHOT, order: index + 1, visualPrompt: shot.actionSummary ?? "" }),
    ),
  };
}

/** What is no list of records stays as it is: nobody knows what it was meant to be. */
function eachOf<T extends object>(list: T[], complete: (record: T, index: number) => T): T[] {
  return Array.isArray(list)
    ? list.map((record, index) => (isRecord(record) ? complete(record, index) : record))
    : list;
}
