import { mkdirSync, rmSync } from "node:fs";
import { expect, test } from "vitest";
import type { PipelineKind, PipelineResult } from "../../shared/types/pipeline.ts";
import type { Chapter, Project } from "../../shared/types/project.ts";
import { isUnfinished } from "../../shared/work/brokenOff.ts";
import { temporaryFor } from "../base/files.ts";
import { getProjectSync, removeProject, updateProject } from "../services/projects/projects.ts";
import { startTestCore } from "../testing/testCore.ts";
import { toScene } from "./records.ts";
import { cancelPipeline, runPipeline } from "./runPipeline.ts";
import {
  chapterOf,
  reload,
  reloadChapter,
  startTestBed,
  storeProject,
  volumeOf,
} from "./testBed.ts";

const PART_STAYS = /已取消，做好的部分留着。$/;
const NOTHING_STAYS = /^流水线已取消。$/;

const numbered = <T>(count: number, make: (place: number) => T) =>
  Array.from({ length: count }, (_, place) => make(place + 1));
const SCRIPT = numbered(30, (place) => `第${place}场 码头${place} 夜\n阿渡：第${place}句。`).join(
  "\n",
);
const SCENES = JSON.stringify({ scenes: numbered(10, (place) => ({ title: `码头${place}` })) });
const CHAPTERS = JSON.stringify({
  chapters: numbered(20, (place) => ({ title: `新${place}`, synopsis: "新梗概", beats: ["拍"] })),
});
const REVIEW = JSON.stringify({ score: 50, dimensions: [{ name: "节奏", score: 50 }] });
const OLD = "旧".repeat(60);
const NEW = "新".repeat(60);
const scene = toScene(
  {
    title: "旧场",
    location: "",
    timeOfDay: "",
    synopsis: "",
    characterIds: [],
    characterNames: [],
  },
  1,
);

/** The creator cancels while the model is asked for more than these replies. */
async function cancelAfter(
  replies: string[],
  kind: PipelineKind,
  chapter: Partial<Chapter>,
  meanwhile: (project: Project) => Promise<unknown> = async () => {},
): Promise<{ project: Project; result: PipelineResult }> {
  await startTestBed(async () => {
    const reply = replies.shift();
    if (reply) return reply;
    await meanwhile(project);
    cancelPipeline("run");
    return new Promise(() => {});
  });
  const isNovel = kind === "volume-outline" || kind === "chapter-review";
  const project = await storeProject(isNovel ? "novel" : "short_drama", {
    volumes: [volumeOf("v", [chapterOf("a", chapter)])],
    target: { volumes: 1, chaptersPerVolume: 40, wordsPerChapter: 2000 },
  });
  const targetId = kind === "volume-outline" ? "v" : "a";
  const request = { kind, projectId: project.id, targetId, overwrite: true };
  const result = await runPipeline(request, () => {}, undefined, { requestId: "run" });
  return { project, result };
}

test.each<[string, PipelineKind, string[], Partial<Chapter>, RegExp, object]>([
  [
    "scenes wait beside those that stand",
    "episode-scenes",
    [SCENES],
    { content: SCRIPT, scenes: [scene] },
    PART_STAYS,
    { scenes: [scene], keptLists: [{ isWaiting: true, restOfScenes: { next: 10 } }] },
  ],
  [
    "scenes leave those that wait already",
    "episode-scenes",
    [SCENES],
    { content: SCRIPT, keptLists: [{ id: "k", scenes: [scene], shots: [], isWaiting: true }] },
    NOTHING_STAYS,
    { scenes: [], keptLists: [{ id: "k" }] },
  ],
  [
    "a plan fills chapters without one",
    "volume-outline",
    [CHAPTERS],
    { status: "idea", synopsis: "" },
    PART_STAYS,
    { synopsis: "新梗概" },
  ],
  [
    "a plan leaves those that stand, and waits",
    "volume-outline",
    [CHAPTERS],
    { beats: ["旧拍"] },
    PART_STAYS,
    { synopsis: "梗概", beats: ["旧拍"] },
  ],
  [
    "a redraft waits beside the text",
    "chapter-review",
    [REVIEW, NEW],
    { content: OLD },
    PART_STAYS,
    { content: OLD, review: { score: 50 }, keptTexts: [{ text: NEW, reason: "waiting" }] },
  ],
  ["nothing came", "episode-scenes", [], { content: SCRIPT }, NOTHING_STAYS, { scenes: [] }],
])("what a cancelled run was paid for: %s", async (_, kind, replies, before, message, after) => {
  const { project, result } = await cancelAfter(replies, kind, before);
  expect(result.message).toMatch(message);
  expect(result.ok).toBe(message === PART_STAYS);
  expect(reloadChapter(project, "a")).toMatchObject(after);
});

test.each([
  ["episode-scenes", [SCENES]],
  ["chapter-review", [REVIEW, NEW]],
] as const)(
  "%s of a chapter or a work that was deleted writes nothing back",
  async (kind, replies) => {
    const volumes = [volumeOf("v", [chapterOf("b")])];
    const chapter = await cancelAfter([...replies], kind, { content: SCRIPT }, ({ id }) =>
      updateProject(id, { volumes }),
    );
    expect(chapter.result.message).toMatch(NOTHING_STAYS);
    expect(reload(chapter.project).volumes).toEqual(volumes);
    const work = await cancelAfter([...replies], kind, { content: SCRIPT }, ({ id }) =>
      removeProject(id),
    );
    expect(work.result.message).toMatch(NOTHING_STAYS);
    expect(() => reload(work.project)).toThrow("gone");
  },
);

test("a cancelled draft leaves its beginning, beside the text where one stands", async () => {
  const begun = NEW.repeat(3);
  const pace = { chunkLength: NEW.length, chunkDelayMs: 600 };
  await startTestBed(() => ({ begun, goesSilent: true }), pace);
  const volumes = [volumeOf("v", [chapterOf("a"), chapterOf("b", { content: OLD })])];
  const project = await storeProject("novel", { volumes });
  const draft = async (targetId: string) => {
    const request = { kind: "chapter-draft", projectId: project.id, targetId } as const;
    const { message } = await runPipeline(request, ({ requestId, detail }) => {
      if (detail?.startsWith("已写")) cancelPipeline(requestId);
    });
    expect(message).toMatch(PART_STAYS);
    return reloadChapter(project, targetId);
  };
  const [empty, written] = [await draft("a"), await draft("b")];
  expect([empty.content.length > 100, isUnfinished(empty)]).toEqual([true, true]);
  expect(written).toMatchObject({ content: OLD, keptTexts: [{ reason: "waiting" }] });
});

test("what a cancelled run was paid for waits a few seconds for a disk that refuses it", async () => {
  const { core } = await startTestBed();
  const wordsAfter = async (refusedForMs: number) => {
    const project = await storeProject("novel", { volumes: [volumeOf("v", [chapterOf("a")])] });
    const obstacle = temporaryFor(core.path("projects", `${project.id}.json`));
    const request = { kind: "chapter-draft", projectId: project.id, targetId: "a" } as const;
    await runPipeline(request, ({ requestId, progress }) => {
      if (progress !== 68) return;
      mkdirSync(obstacle);
      setTimeout(() => rmSync(obstacle, { recursive: true, force: true }), refusedForMs);
      cancelPipeline(requestId);
    });
    return reloadChapter(project, "a").wordCount;
  };
  expect(await Promise.all([wordsAfter(1500), wordsAfter(8000)])).toEqual([155, 0]);
});

test("what a run was paid for is there after the program ended in its middle", async () => {
  const replies = [SCENES];
  const { core } = await startTestBed(async () => {
    const reply = replies.shift();
    if (reply) return reply;
    void core.quit();
    return new Promise(() => {});
  });
  const volumes = [volumeOf("v", [chapterOf("a", { content: SCRIPT })])];
  const { id } = await storeProject("short_drama", { volumes });
  void runPipeline({ kind: "episode-scenes", projectId: id, targetId: "a" }, () => {});
  await core.ended;
  await startTestCore(core.path());
  const chapter = { scenes: { length: 10 }, restOfScenes: { next: 10 } };
  expect(getProjectSync(id)?.volumes[0]?.chapters[0]).toMatchObject(chapter);
});
