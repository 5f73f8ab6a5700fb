import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import type { PipelineEvent, PipelineKind, PipelineRequest } from "../../shared/types/pipeline.ts";
import type { Project } from "../../shared/types/project.ts";
import { getProjectsDir } from "../base/dataFolder.ts";
import { updateChapter, updateProject } from "../services/projects/projects.ts";
import { cancelPipeline, clampProgress, runPipeline } from "./runPipeline.ts";
import {
  chapterOf,
  reload,
  reloadChapter,
  startTestBed,
  storeProject,
  volumeOf,
} from "./testBed.ts";

const CANCELLED = {
  stage: "error",
  progress: 100,
  label: "已取消",
  detail: "流水线已取消。",
  level: "warn",
};

const isTerminal = ({ stage }: PipelineEvent) => stage === "done" || stage === "error";

test("a run reports its steps in order and ends with its result", async () => {
  const { run } = await startTestBed();
  const { id } = await storeProject("novel");
  const { result, events } = await run({ kind: "outline", projectId: id });
  // On a busy machine it also tells how much the model has written.
  const steps = events.filter(({ detail }) => !detail);
  expect(steps.map(({ stage, progress }) => [stage, progress])).toEqual([
    ["planning", 2],
    ["planning", 10],
    ["generating", 20],
    ["generating", 55],
    ["generating", 68],
    ["done", 100],
  ]);
  const { requestId } = events[0] as PipelineEvent;
  expect(requestId).toMatch(/^req_/);
  expect(events.at(-1)).toEqual({
    sessionId: "",
    requestId,
    stage: "done",
    progress: 100,
    label: result.message,
    level: "info",
    result,
  });
});

test("a run tells how much the model has written, of a reply that breaks off too", async () => {
  let asked = 0;
  const { run } = await startTestBed(
    () => {
      asked += 1;
      const text = "雨落在长街上。".repeat(40);
      return asked === 1 ? { begun: text } : text;
    },
    { chunkLength: 10, chunkDelayMs: 50 },
  );
  const { id } = await storeProject("novel", { volumes: [volumeOf("v", [chapterOf("a")])] });
  const { events } = await run({ kind: "chapter-draft", projectId: id, targetId: "a" });
  const told = events.filter(({ detail }) => detail);
  // Two replies of 1.4 s, the second one begun after the first second.
  expect(told.length).toBeGreaterThan(2);
  expect(told.length).toBeLessThan(8);
  expect(told[0]?.detail).toMatch(/^已写 \d+ 字$/);
  expect(told.at(-1)?.detail).toMatch(/^连接中断过，正在重写 · 已写 \d+ 字$/);
  expect(told.every(({ label }) => label === "正在撰写「标题a」")).toBe(true);
  const progress = events.map((event) => event.progress);
  expect(progress).toEqual(progress.toSorted((a, b) => a - b));
  expect(told.at(-1)?.progress).toBeGreaterThan(20);
});

test("what can't run is refused before the model is asked", async () => {
  const { run, asked } = await startTestBed();
  const novel = (await storeProject("novel")).id;
  const drama = (await storeProject("short_drama")).id;
  mkdirSync(join(getProjectsDir(), "held.json"));
  const held = "作品暂时读不出来：held.json 正被另一个程序占用，或没有读取权限。";
  const cases: [projectId: string, kind: string, message: string][] = [
    ["nobody", "outline", "项目不存在（id=nobody），请刷新作品列表后重试。"],
    [novel, "episode-scenes", "长篇小说体裁不支持「episode-scenes」流水线。"],
    [drama, "constructor", "短剧体裁不支持「constructor」流水线。"],
    ["held", "outline", `${held}请关闭那个程序，或稍后再试。`],
  ];
  for (const [projectId, kind, message] of cases) {
    const { result, events } = await run({ kind: kind as PipelineKind, projectId });
    expect(result).toEqual({ kind, ok: false, text: "", message });
    expect(events).toHaveLength(2);
    expect(events[1]).toMatchObject({ label: "执行失败", detail: message, level: "error", result });
  }
  expect(asked).toEqual([]);
});

test("a file that lacks fields is written on; one of an unknown genre counts as a novel", async () => {
  const { run } = await startTestBed();
  const bare = {
    characters: [{ name: "苏尘" }],
    volumes: [{ id: "v", chapters: [{ id: "c", synopsis: "梗概" }] }],
  };
  const messages: string[] = [];
  for (const kind of ["novel", "poem"]) {
    writeFileSync(
      join(getProjectsDir(), `${kind}.json`),
      JSON.stringify({ id: kind, kind, ...bare }),
    );
    const request = { kind: "chapter-draft", projectId: kind, targetId: "c" } as const;
    messages.push((await run(request)).result.message);
  }
  expect(messages).toEqual(Array(2).fill("「」成稿 155 字，已保存为草稿。"));
});

test("a cancelled run stops its model call; one that waits says nothing until its turn", async () => {
  let asked = () => {};
  const modelIsAsked = new Promise<void>((resolve) => {
    asked = resolve;
  });
  await startTestBed(() => {
    asked();
    return new Promise(() => {});
  });
  const project = await storeProject("novel");
  const events: PipelineEvent[] = [];
  const start = (requestId: string, signal?: AbortSignal) =>
    runPipeline({ kind: "outline", projectId: project.id }, (e) => events.push(e), signal, {
      requestId,
    });
  const runs = [start("working"), start("waiting"), start("stillborn", AbortSignal.abort())];
  await modelIsAsked;

  expect([cancelPipeline("waiting"), cancelPipeline("waiting")]).toEqual([true, true]);
  expect(events.every(({ requestId }) => requestId === "working")).toBe(true);
  expect(cancelPipeline("working")).toBe(true);

  for (const result of await Promise.all(runs)) expect(result.message).toBe("流水线已取消。");
  expect(events.slice(-3)).toMatchObject([
    { ...CANCELLED, requestId: "working" },
    { ...CANCELLED, requestId: "waiting" },
    { ...CANCELLED, requestId: "stillborn" },
  ]);
  expect(["working", "waiting", "unknown"].map(cancelPipeline)).toEqual([false, false, false]);
  expect(reload(project)).toEqual(project);
});

test("a cancel after the write keeps what was written and still ends as cancelled", async () => {
  await startTestBed();
  const project = await storeProject("novel");
  const events: PipelineEvent[] = [];
  const result = await runPipeline({ kind: "outline", projectId: project.id }, (event) => {
    events.push(event);
    if (event.progress === 68) queueMicrotask(() => cancelPipeline(event.requestId));
  });
  expect(result.ok).toBe(false);
  expect(events.at(-1)).toMatchObject(CANCELLED);
  expect(reload(project).volumes).toHaveLength(2);
});

test("a request that waited can be revised on the project as it stands by then", async () => {
  const { run } = await startTestBed();
  const project = await storeProject("novel", {
    volumes: [volumeOf("v", [chapterOf("a"), chapterOf("b")])],
  });
  const request = { kind: "chapter-draft", projectId: project.id, targetId: "a" } as const;
  const nextUnwritten = (req: PipelineRequest, { volumes }: Project) => ({
    ...req,
    targetId: volumes[0]?.chapters.find(({ content }) => !content)?.id,
  });
  await Promise.all([
    run(request),
    runPipeline(request, () => {}, undefined, { revise: nextUnwritten }),
  ]);
  expect(reload(project).artifacts.map(({ refId }) => refId)).toEqual(["a", "b"]);
});

test("a run that waited replaces a draft of the run before it, but no text typed since it was asked for", async () => {
  let replies = 0;
  const { run } = await startTestBed(() => {
    replies += 1;
    return `第${replies}稿。${"祠堂的门开了。".repeat(9)}`;
  });
  const project = await storeProject("novel", {
    volumes: [volumeOf("v", [chapterOf("a"), chapterOf("b", { content: "旧的一句。" })])],
  });
  const runs = ["a", "a", "b"].map((targetId) =>
    run({ kind: "chapter-draft", projectId: project.id, targetId }),
  );
  await updateChapter(project.id, "b", { content: "旧的一句。新的一句。" });
  await Promise.all(runs);
  expect(reloadChapter(project, "a").content).toMatch(/^第2稿/);
  expect(reloadChapter(project, "b")).toMatchObject({
    content: "旧的一句。新的一句。",
    keptTexts: [{ reason: "waiting", text: expect.stringMatching(/^第3稿/) }],
  });
});

test("a volume planned anew keeps what was written while the run waited", async () => {
  const { run } = await startTestBed();
  const project = await storeProject("novel", { volumes: [volumeOf("v", [chapterOf("a")])] });
  const before = run({ kind: "outline", projectId: project.id });
  const plan = run({
    kind: "volume-outline",
    projectId: project.id,
    targetId: "v",
    overwrite: true,
  });
  await updateChapter(project.id, "a", { content: "等待时写下的一句。" });
  await before;
  expect((await plan).result.message).toContain("已有正文的 1 章原样留下。");
  expect(reloadChapter(project, "a").content).toBe("等待时写下的一句。");
});

test("progress is a whole number from 0 to 100", () => {
  expect([2.5, 99.5, 150, -3].map(clampProgress)).toEqual([3, 100, 100, 0]);
});

test("twenty runs at once, a third of them cancelled, beside a creator who goes on saving", async () => {
  await startTestBed(async () => {
    await pause(Math.random() * 30);
    return undefined;
  });
  const content = "他慢慢站起身。".repeat(20);
  const volumes = [
    volumeOf("v", [
      chapterOf("target", { content }),
      ...Array.from({ length: 10 }, (_, n) => chapterOf(`own${n}`, { order: n + 2 })),
    ]),
  ];
  const shared = await storeProject("novel", { volumes });
  const others = await Promise.all(
    Array.from({ length: 10 }, () => storeProject("novel", { volumes })),
  );
  const kinds: PipelineKind[] = [
    "chapter-draft",
    "summary",
    "outline",
    "characters",
    "chapter-review",
  ];

  const events: (PipelineEvent & { projectId: string })[] = [];
  const runs = [...Array(10).fill(shared), ...others].map(async ({ id: projectId }, n) => {
    const kind = kinds[n % kinds.length] as PipelineKind;
    const requestId = `run${n}`;
    if (n % 3 === 0) void pause(Math.random() * 200).then(() => cancelPipeline(requestId));
    const result = await runPipeline(
      { kind, projectId, targetId: "target" },
      (event) => events.push({ ...event, projectId }),
      undefined,
      { requestId },
    );
    return { requestId, result };
  });
  for (let n = 0; n < 10; n += 1) {
    await pause(15);
    await updateChapter(shared.id, `own${n}`, { content: `亲手写的第${n}段` });
    await updateProject(shared.id, { premise: `改到第${n}版` });
  }

  for (const { requestId, result } of await Promise.all(runs)) {
    const own = events.filter((event) => event.requestId === requestId);
    expect(own.filter(isTerminal)).toEqual([own.at(-1)]);
    expect(own.at(-1)?.result).toEqual(result);
    expect(result.ok || result.message === "流水线已取消。").toBe(true);
  }
  const inShared = events.filter(({ projectId }) => projectId === shared.id);
  const changesOfRun = inShared.filter(
    ({ requestId }, n) => n > 0 && inShared[n - 1]?.requestId !== requestId,
  );
  expect(changesOfRun).toHaveLength(9);

  const stored = reload(shared);
  expect(stored.premise).toBe("改到第9版");
  expect(stored.volumes[0]?.chapters.slice(1).map((chapter) => chapter.content)).toEqual(
    Array.from({ length: 10 }, (_, n) => `亲手写的第${n}段`),
  );
});
