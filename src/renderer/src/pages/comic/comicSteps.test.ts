import { expect, test } from "vitest";
import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import type { Project, Scene } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { countComicData, deriveComicSteps, pickRecentTasks } from "./comicSteps.ts";

test("a chapter counts as written by its text or its word count, and every scene counts", () => {
  const scenes = [{ location: "旧宅" }, { location: "旧宅" }] as Scene[];
  const chapters = [
    { content: "第1场", scenes },
    { content: " \n", wordCount: 5, scenes },
    { content: " \n" },
  ].map((fields, order) => newChapter({ id: `${order}`, title: "", order, ...fields }));
  const project = {
    volumes: [{ chapters }],
    characters: [{}],
    worldbook: [{ key: "令牌A" }, { key: "令牌a" }, { key: "旧宅" }],
  } as unknown as Project;
  expect(countComicData(project)).toEqual({
    chapters: 3,
    withContent: 2,
    characters: 1,
    scenes: 4,
    shots: 0,
    props: 1,
  });
});

test("the first unfinished step is the active one", () => {
  const none = { chapters: 3, withContent: 0, characters: 0, scenes: 0, shots: 0, props: 0 };
  const states = (counts: Partial<typeof none>, videos = 0) =>
    deriveComicSteps({ ...none, ...counts }, videos).map(({ state }) => state);
  expect(states({})).toEqual(["active", "pending", "pending", "pending"]);
  expect(states({ shots: 2 })).toEqual(["active", "pending", "done", "pending"]);
  expect(states({ withContent: 1, characters: 1 })).toEqual([
    "done",
    "active",
    "pending",
    "pending",
  ]);
  const all = { withContent: 1, characters: 1, scenes: 1, shots: 1 };
  expect(states(all, 1)).toEqual(["done", "done", "done", "done"]);
  expect(deriveComicSteps({ ...none, ...all }, 1).map(({ detail }) => detail)).toEqual([
    "1/3 集已有剧本",
    "角色 1 · 场景 1 · 道具 0",
    "1 个镜头",
    "1 条成片",
  ]);
});

test("a work's own videos come before the newer ones of others", () => {
  const tasks = ["a", "b", "c", "own", "d"].map(
    (id) => ({ id, projectId: id === "own" ? "p" : undefined }) as DoubaoVideoTask,
  );
  const ids = (projectId: string) => pickRecentTasks(tasks, projectId).map(({ id }) => id);
  expect(ids("p")).toEqual(["own", "a", "b"]);
  expect(ids("")).toEqual(["a", "b", "c"]);
});
