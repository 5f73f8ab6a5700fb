// A small drama for tests: two episodes out of order, the first with two scenes.

import type {
  CharacterCard,
  Project,
  ProjectKind,
  Scene,
  Shot,
} from "../../../shared/types/project.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";

export function sceneOf(id: string, fields: Partial<Scene> = {}): Scene {
  return {
    id,
    order: 1,
    title: "",
    location: "",
    timeOfDay: "",
    synopsis: "",
    characterIds: [],
    ...fields,
  };
}

export function shotOf(id: string, sceneId: string, fields: Partial<Shot> = {}): Shot {
  return {
    id,
    order: 1,
    sceneId,
    shotSize: "MS",
    cameraMovement: "dolly-in",
    actionSummary: "",
    dialogue: "",
    characterIds: [],
    visualPrompt: "",
    durationSec: 3,
    mediaType: "video",
    ...fields,
  };
}

export function characterOf(id: string, fields: Partial<CharacterCard> = {}): CharacterCard {
  return {
    id,
    name: id,
    aliases: [],
    role: "supporting",
    profile: "",
    appearance: "",
    variations: [],
    statusNotes: "",
    ...fields,
  };
}

export function sampleProject(kind: ProjectKind = "short_drama"): Project {
  const chapters = [
    newChapter({ id: "later", title: "第二集", order: 2, content: "海 边\n" }),
    newChapter({
      id: "first",
      title: "第一集",
      order: 1,
      wordCount: 9,
      scenes: [
        sceneOf("s2", { order: 2, location: "灯塔" }),
        sceneOf("s1", { title: "重逢", timeOfDay: "夜", characterIds: ["ling", "ling"] }),
      ],
      shots: [
        shotOf("b", "s1", {
          order: 2,
          characterIds: ["ling"],
          visualPrompt: "【参数】16:9 · 10s",
        }),
        shotOf("a", "s1", { characterIds: ["ling"] }),
        shotOf("lost", "gone"),
      ],
    }),
  ];
  return {
    id: "p",
    kind,
    title: "归途",
    premise: "",
    target: { volumes: 1, chaptersPerVolume: 3, wordsPerChapter: 2500 },
    characters: [
      characterOf("ling", { name: "凌霜", role: "protagonist", aliases: ["阿凌", "小凌"] }),
    ],
    worldbook: [{ id: "w", key: "灯塔", content: "夜".repeat(200) }],
    styleBible: { globalStyle: "", cameraLanguage: "", artDirection: "" },
    volumes: [{ id: "v", title: "第一季", order: 1, premise: "", chapters }],
    continuity: [],
    artifacts: [],
    createdAt: "",
    updatedAt: "",
  };
}
