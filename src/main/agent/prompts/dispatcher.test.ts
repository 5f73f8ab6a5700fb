import { describe, expect, test } from "vitest";
import { RUN_TARGETS } from "../../../shared/runTargets.ts";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, ProjectKind, Volume } from "../../../shared/types/project.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";
import {
  buildPrompt,
  buildRedraftPrompt,
  type PromptContext,
  type PromptPair,
  supportsKind,
} from "./dispatcher.ts";

const GENRES: ProjectKind[] = ["novel", "short_drama", "comic_drama"];
const KINDS = Object.keys(RUN_TARGETS) as PipelineKind[];

function chapterOf(order: number, fields: Partial<Chapter>): Chapter {
  return newChapter({ id: `ch${order}`, title: "", order, ...fields });
}

function emptyContext(kind: ProjectKind): PromptContext {
  const chapter = chapterOf(1, {
    title: "第一幕",
    beats: ["渡口-相遇", "船舱-争执"],
    scenes: [
      {
        id: "sc1",
        order: 1,
        title: "渡口",
        location: "江边",
        timeOfDay: "夜",
        synopsis: "",
        characterIds: [],
      },
    ],
  });
  return {
    project: {
      id: "p",
      kind,
      title: "无题",
      premise: "",
      target: { volumes: 1, chaptersPerVolume: 3, wordsPerChapter: 0 },
      characters: [],
      worldbook: [],
      styleBible: { globalStyle: "", cameraLanguage: "", artDirection: "" },
      volumes: [],
      continuity: [],
      artifacts: [],
      createdAt: "",
      updatedAt: "",
    },
    volume: { id: "v0", title: "序卷", order: 1, premise: "", chapters: [] },
    chapter,
  };
}

function filledContext(kind: ProjectKind): PromptContext {
  const chapter = chapterOf(2, {
    title: "宗门大比",
    synopsis: "林朔登台",
    summary: "林朔三招胜出，玉佩发烫。",
    content: "钟声响了。\n林朔走上擂台。",
    scenes: [
      {
        id: "sc1",
        order: 7,
        title: "登台",
        location: "演武场",
        timeOfDay: "日",
        synopsis: "林朔应战",
        characterIds: ["c1", "走失的人"],
      },
      {
        id: "sc2",
        order: 9,
        title: "暗算",
        location: "看台",
        timeOfDay: "黄昏",
        synopsis: "有人放箭",
        characterIds: [],
      },
    ],
  });
  const volume: Volume = {
    id: "v1",
    title: "青云疑云",
    order: 1,
    premise: "废脉少年入宗门。",
    chapters: [
      chapterOf(1, { title: "入门", synopsis: "林朔拜师" }),
      chapter,
      chapterOf(3, { title: "残卷" }),
    ],
  };
  const project: Project = {
    ...emptyContext(kind).project,
    title: "青云志",
    premise: "废脉少年凭玉佩逆天改命。",
    target: { volumes: 2, chaptersPerVolume: 12, wordsPerChapter: 2200, episodeMinutes: 1.5 },
    styleBible: { globalStyle: "热血克制", cameraLanguage: "手持跟拍", artDirection: "水墨厚涂" },
    characters: [
      {
        id: "c1",
        name: "林朔",
        aliases: ["阿朔", "林师弟"],
        role: "protagonist",
        profile: "隐忍少言",
        appearance: "黑发瘦高",
        variations: [
          { id: "x1", label: "日常", description: "灰袍" },
          { id: "x2", label: "战斗", description: "束袖" },
        ],
        statusNotes: "初始状态",
      },
      {
        id: "c2",
        name: "赵长老",
        aliases: [],
        role: "antagonist",
        profile: "",
        appearance: "",
        variations: [],
        statusNotes: "",
      },
    ],
    volumes: [volume, { id: "v2", title: "北境", order: 2, premise: "", chapters: [] }],
  };
  return {
    project,
    volume,
    chapter,
    memory: "【设定层 · 故事圣经】\n玉佩认主。\n\n【前情与任务】\n登台应战。",
    instruction: "增加权谋线",
  };
}

function page(pairs: Record<string, PromptPair>): string {
  return Object.entries(pairs)
    .map(
      ([name, { system, user }]) => `=== ${name}: system\n${system}\n=== ${name}: user\n${user}\n`,
    )
    .join("");
}

describe.each(GENRES)("%s", (genre) => {
  test.each(KINDS.filter((kind) => supportsKind(genre, kind)))("%s prompt", async (kind) => {
    const pairs = {
      filled: buildPrompt({ kind, ...filledContext(genre) }),
      empty: buildPrompt({ kind, ...emptyContext(genre) }),
    };
    await expect(page(pairs)).toMatchFileSnapshot(`expected/${genre}/${kind}.txt`);
  });

  test("redraft prompt", async () => {
    const { project } = filledContext(genre);
    const base = { system: "写本章", user: "请写" };
    const failed = `${"开".repeat(200)}。${"场".repeat(200)}`;
    const pairs = {
      filled: buildRedraftPrompt(project, base, ["节奏拖沓", "缺少钩子"], "加快推进", failed),
      "without issues": buildRedraftPrompt(project, base, [], "加快推进", "短稿"),
    };
    await expect(page(pairs)).toMatchFileSnapshot(`expected/${genre}/redraft.txt`);
  });
});

test("novels have no scenes or shots, and no genre finds a kind outside its table", () => {
  const missing = (genre: ProjectKind) => KINDS.filter((kind) => !supportsKind(genre, kind));
  expect(missing("novel")).toEqual(["chapter-review", "episode-scenes", "scene-shots"]);
  expect(missing("short_drama")).toEqual(["chapter-review"]);
  expect(missing("comic_drama")).toEqual(["chapter-review"]);
  expect(supportsKind("novel", "constructor" as PipelineKind)).toBe(false);
  expect(() => buildPrompt({ kind: "episode-scenes", ...filledContext("novel") })).toThrow(
    /^长篇小说体裁不支持「episode-scenes」流水线$/,
  );
});

test.each<[ProjectKind, PipelineKind, string]>([
  ["novel", "volume-outline", "volume-outline 需要 targetId 指向一个卷"],
  ["novel", "chapter-draft", "chapter-draft 需要 targetId 指向一个章节"],
  ["novel", "summary", "summary 需要 targetId 指向一个章节"],
  ["short_drama", "volume-outline", "volume-outline 需要 targetId 指向一个卷（季）"],
  ["short_drama", "chapter-draft", "chapter-draft 需要 targetId 指向一个章节（集）"],
  ["short_drama", "episode-scenes", "episode-scenes 需要 targetId 指向一个章节（集）"],
  ["short_drama", "scene-shots", "scene-shots 需要 targetId 指向一个章节（集）"],
  ["short_drama", "summary", "summary 需要 targetId 指向一个章节（集）"],
  ["comic_drama", "volume-outline", "volume-outline 需要 targetId 指向一个卷"],
  ["comic_drama", "chapter-draft", "chapter-draft 需要 targetId 指向一个章节（话）"],
  ["comic_drama", "episode-scenes", "episode-scenes 需要 targetId 指向一个章节（话）"],
  ["comic_drama", "scene-shots", "scene-shots 需要 targetId 指向一个章节（话）"],
  ["comic_drama", "summary", "summary 需要 targetId 指向一个章节（话）"],
])("%s %s without its target is refused", (genre, kind, message) => {
  const { project } = filledContext(genre);
  expect(() => buildPrompt({ kind, project })).toThrow(new Error(message));
});

test.each<[ProjectKind, string]>([
  ["short_drama", "scene-shots 需要该集先完成拆场（episode-scenes）"],
  ["comic_drama", "scene-shots 需要该话先完成拆场（episode-scenes）"],
])("%s shots need scenes first", (genre, message) => {
  const { project } = filledContext(genre);
  const chapter = chapterOf(1, {});
  expect(() => buildPrompt({ kind: "scene-shots", project, chapter })).toThrow(new Error(message));
});

test("a work whose premise went to its episodes is told when an idea is expanded", () => {
  const { project } = emptyContext("short_drama");
  const divided = { ...project, replacedPremises: { kept: ["第1集"], plan: "" } };
  expect(buildPrompt({ kind: "idea-expand", project: divided }).user).toContain("作品名：无题");
});

test("a summary is made of the whole text, scenes of what can be split at once", () => {
  const { project } = filledContext("short_drama");
  const chapter = chapterOf(1, { content: `${"甲".repeat(9000)}完` });
  const quoted = (kind: PipelineKind) => buildPrompt({ kind, project, chapter }).user;
  expect(quoted("summary")).toMatch(/甲完$/);
  expect(quoted("episode-scenes")).toContain(`\n${"甲".repeat(4000)}（……已截断）`);
});
