import { mkdirSync, rmdirSync } from "node:fs";
import { expect, test } from "vitest";
import type { PipelineKind, PipelineRequest } from "../../shared/types/pipeline.ts";
import type { Project } from "../../shared/types/project.ts";
import { temporaryFor } from "../base/files.ts";
import { updateChapter, updateProject } from "../services/projects/projects.ts";
import { toWorldbookEntry } from "./records.ts";
import { runPipeline } from "./runPipeline.ts";
import {
  chapterOf,
  reload,
  reloadChapter,
  startTestBed,
  storeProject,
  volumeOf,
} from "./testBed.ts";

const TEXT = "他慢慢站起身。".repeat(20);

/** Runs a pipeline; the creator works on the project while the model thinks. */
async function runWhileEditing(
  req: Pick<PipelineRequest, "targetId" | "overwrite"> & { kind: PipelineKind },
  fields: Partial<Project>,
  edit: (project: Project) => Promise<unknown>,
) {
  let project: Project;
  const bed = await startTestBed(async () => {
    await edit(reload(project));
    return undefined;
  });
  project = await storeProject("novel", fields);
  const { result } = await bed.run({ ...req, projectId: project.id });
  return { result, stored: reload(project) };
}

test("whatever the creator saves while a draft is written is there afterwards", async () => {
  const canvas = { nodes: [], edges: [], viewport: { x: 7, y: 7, zoom: 1 } };
  const { result, stored } = await runWhileEditing(
    { kind: "chapter-draft", targetId: "a" },
    { volumes: [volumeOf("v", [chapterOf("a"), chapterOf("b")])] },
    async ({ id }) => {
      await updateChapter(id, "b", { content: "新写的一章" });
      await updateChapter(id, "a", { title: "新标题" });
      await updateProject(id, { premise: "新设定", canvas });
    },
  );
  expect(result.ok).toBe(true);
  expect(stored).toMatchObject({ premise: "新设定", canvas });
  const [drafted, other] = stored.volumes[0]?.chapters ?? [];
  expect(drafted).toMatchObject({ title: "新标题", status: "drafted", wordCount: 155 });
  expect(other?.content).toBe("新写的一章");
  expect(result.patch?.volumes).toEqual(stored.volumes);
});

test("a finished draft waits for a disk that refuses it", async () => {
  const { core } = await startTestBed();
  const project = await storeProject("novel", { volumes: [volumeOf("v", [chapterOf("a")])] });
  const obstacle = temporaryFor(core.path("projects", `${project.id}.json`));
  mkdirSync(obstacle);
  const refusals: string[] = [];
  const request = { kind: "chapter-draft", projectId: project.id, targetId: "a" } as const;
  const result = await runPipeline(request, ({ level, detail = "" }) => {
    if (level !== "warn") return;
    refusals.push(detail);
    rmdirSync(obstacle);
  });
  expect(refusals).toEqual([expect.stringContaining("没有写入磁盘")]);
  expect(result.ok).toBe(true);
  expect(reloadChapter(project, "a")).toMatchObject({ content: result.text, wordCount: 155 });
});

test("text typed into a chapter while its draft is written stays, and the draft waits", async () => {
  const { result, stored } = await runWhileEditing(
    { kind: "chapter-draft", targetId: "a" },
    { volumes: [volumeOf("v", [chapterOf("a", { content: TEXT })])] },
    ({ id }) => updateChapter(id, "a", { content: `${TEXT}雪停了。` }),
  );
  expect(result.message).toContain("改动后的正文没有动，新稿留在本章");
  expect(stored.volumes[0]?.chapters[0]).toMatchObject({
    content: `${TEXT}雪停了。`,
    keptTexts: [{ text: result.text, author: "model", reason: "waiting" }],
  });
});

test("an outline leaves chapters and volumes that came meanwhile", async () => {
  const { stored } = await runWhileEditing(
    { kind: "outline" },
    { volumes: [volumeOf("v", [])] },
    ({ id }) =>
      updateProject(id, {
        volumes: [volumeOf("v", [chapterOf("new")]), volumeOf("w", []), volumeOf("x", [])],
      }),
  );
  expect(stored.volumes.map((volume) => volume.id)).toEqual(["v", "w", "x"]);
  expect(stored.volumes[0]?.chapters).toHaveLength(1);
});

test("overwriting drops only the entries that stood there at the start", async () => {
  const [old, own] = ["旧词条", "自己写的"].map((key) => toWorldbookEntry({ key, content: "" }));
  if (!old || !own) throw new Error("no entries");
  const { stored } = await runWhileEditing(
    { kind: "worldbook", overwrite: true },
    { worldbook: [old] },
    ({ id }) => updateProject(id, { worldbook: [old, own] }),
  );
  expect(stored.worldbook.map((entry) => entry.key)).toEqual(["自己写的", "玄天宗", "玄天血脉"]);
});

test("a plan that is paid for goes around the chapter that was written meanwhile", async () => {
  const { result, stored } = await runWhileEditing(
    { kind: "volume-outline", targetId: "v" },
    { volumes: [volumeOf("v", [chapterOf("a", { status: "idea", synopsis: "" })])] },
    ({ id }) => updateChapter(id, "a", { content: TEXT }),
  );
  expect(result.message).toBe("「卷v」已生成 1 章提纲。已有正文的 1 章原样留下。");
  const chapters = stored.volumes[0]?.chapters ?? [];
  expect(chapters.map(({ title }) => title)).toEqual(["标题a", "第2章 初露锋芒"]);
  expect(chapters[0]).toMatchObject({ id: "a", content: TEXT });
});

test("a chapter deleted meanwhile ends the run with the sentence for a missing one", async () => {
  const { result } = await runWhileEditing(
    { kind: "summary", targetId: "a" },
    { volumes: [volumeOf("v", [chapterOf("a", { content: TEXT })])] },
    ({ id }) => updateProject(id, { volumes: [] }),
  );
  expect(result.message).toBe("目标章节不存在（targetId=a），请刷新后重试。");
});

test("a redraft doesn't wipe out text that was changed during the review", async () => {
  const reviews = [review(40), "", review(90)];
  const redraft = "雨停了。".repeat(20);
  const bed = await startTestBed(async ({ messages }) => {
    const reply = reviews.shift();
    if (reply) return reply;
    expect(messages[0]?.content).toContain("【本轮是重生成】");
    await updateChapter(project.id, "a", { content: "改过的正文" });
    return redraft;
  });
  const project = await storeProject("novel", {
    volumes: [volumeOf("v", [chapterOf("a", { content: TEXT })])],
  });
  const { result } = await bed.run({
    kind: "chapter-review",
    projectId: project.id,
    targetId: "a",
  });
  expect(result.message).toContain("已保留改动后的正文");
  expect(reloadChapter(project, "a")).toMatchObject({
    content: "改过的正文",
    status: "reviewed",
    review: { score: 40 },
    keptTexts: [
      { text: redraft, reason: "waiting", review: { score: 90 } },
      { text: TEXT, review: { score: 40 } },
    ],
  });
});

function review(score: number): string {
  return JSON.stringify({ score, dimensions: [{ name: "情节推进", score }] });
}
