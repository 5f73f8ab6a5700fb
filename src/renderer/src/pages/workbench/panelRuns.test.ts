import { expect, test } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import type { TrackedPipeline } from "../../stores/pipelines/pipelines.ts";
import { targetName } from "../../stores/pipelines/runTexts.ts";
import { panelRuns } from "./panelRuns.ts";

const DONE = { done: true, stage: "done", result: { ok: true } };
const FAILED = { done: true, stage: "error", error: "本章还没有提纲" };
const draftOf = (targetId: string) => ({ kind: "chapter-draft", request: { targetId } });

test("the panel shows each unfinished run of this work, and the failures that weren't tried again", () => {
  const runs: Record<string, object> = {
    first: DONE,
    endedEarly: {
      ...DONE,
      kind: "scene-shots",
      request: { targetId: "c1" },
      result: { ok: true, shortfall: "写到第 8 场停下了" },
    },
    second: DONE,
    third: DONE,
    elsewhere: { projectId: "other" },
    fromChat: { projectId: "", sessionId: "s" },
    fromOtherChat: { projectId: "", sessionId: "t" },
    draft: { ...FAILED, ...draftOf("c1") },
    triedAgain: { ...FAILED, ...draftOf("c2") },
    // The book's outline is the same one, whatever target it is sent.
    outline: { ...FAILED, kind: "outline", request: { targetId: "v1" } },
    cancelled: { ...FAILED, kind: "summary", isCancelled: true },
    outlineAgain: { kind: "outline", request: {} },
    ...Object.fromEntries([2, 3, 4, 5, 6].map((n) => [`draft${n}`, draftOf(`c${n}`)])),
  };
  const running = Object.fromEntries(
    Object.entries(runs).map(([requestId, run]) => [
      requestId,
      { requestId, projectId: "p", ...run },
    ]),
  ) as unknown as Record<string, TrackedPipeline>;
  const shown = panelRuns(running, "p", ["s"]);
  const ids = Object.values(shown).map((group) => group.map(({ requestId }) => requestId));
  expect(ids).toEqual([
    ["fromChat", "outlineAgain", "draft2", "draft3", "draft4", "draft5", "draft6"],
    ["draft", "endedEarly"],
    ["third", "second"],
  ]);
});

test("a run names its chapter or volume, unless it works on the whole book", () => {
  const chapter = newChapter({ id: "c", title: "第3章 雪夜", order: 3 });
  const project = { volumes: [{ id: "v", title: "雾起", chapters: [chapter] }] } as Project;
  const nameFor = (kind: TrackedPipeline["kind"], targetId: string) =>
    targetName({ kind, request: { kind: "outline", projectId: "p", targetId } }, project);
  expect(nameFor("summary", "c")).toBe("第3章 雪夜");
  expect(nameFor("volume-outline", "v")).toBe("雾起");
  expect(nameFor("outline", "v")).toBe("");
  expect(nameFor("summary", "removed since")).toBe("");
});
