import { beforeEach, expect, test, vi } from "vitest";
import type { Project, WorldbookEntry } from "../../../../shared/types/project.ts";
import { withEdit } from "../../../../shared/work/projectEdit.ts";
import { calls, script } from "../../api/scriptedApi.ts";
import { useProjects } from "./projects.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

/** The core's copy. */
let stored: Project;
let changes = 0;
const store = useProjects.getState;
const entry = (id: string): WorldbookEntry => ({ id, key: id, content: "" });

beforeEach(() => {
  useProjects.setState(useProjects.getInitialState(), true);
  stored = {
    id: "p1",
    title: "长河",
    updatedAt: "0",
    worldbook: [entry("a")],
    volumes: [{ title: "第一卷", chapters: [{ id: "c1", content: "旧" }, { id: "c2" }] }],
  } as Project;
  script({
    "projects.get": (id) => (id === "p1" ? structuredClone(stored) : null),
    "projects.update": (_, fields) => {
      stored = { ...stored, ...structuredClone(fields), updatedAt: `${++changes}` };
      return stored;
    },
    "projects.edit": (_, edit) => {
      const next = withEdit(stored, structuredClone(edit));
      if (next) stored = { ...next, updatedAt: `${++changes}` };
      return next && stored;
    },
    "projects.updateChapter": (_projectId, chapterId, fields) => {
      stored = structuredClone(stored);
      const chapter = stored.volumes[0]?.chapters.find(({ id }) => id === chapterId);
      if (!chapter) throw new Error("章节不存在");
      Object.assign(chapter, fields);
      return stored;
    },
    "projects.remove": () => {},
  });
});

test("two quick edits of one list both count, and the cache follows", async () => {
  const add = (id: string) =>
    store().editProject("p1", ({ worldbook }) => ({ worldbook: [...worldbook, entry(id)] }));
  await Promise.all([add("b"), add("c")]);
  expect(stored.worldbook.map(({ id }) => id)).toEqual(["a", "b", "c"]);
  expect(store().details.p1).toEqual(stored);
});

test("a chapter saved while the volumes are edited keeps its text", async () => {
  const edit = store().editProject("p1", ({ volumes }) => ({
    volumes: volumes.map((volume) => ({ ...volume, title: "第一季" })),
  }));
  await Promise.all([edit, store().updateChapter("p1", "c1", { content: "新" })]);
  expect(stored.volumes[0]).toMatchObject({ title: "第一季", chapters: [{ content: "新" }, {}] });
});

test("an edit begins again when a run has written meanwhile", async () => {
  let runs = 0;
  await store().editProject("p1", ({ worldbook }) => {
    if (runs++ === 0) {
      stored = { ...stored, worldbook: [...stored.worldbook, entry("run")], updatedAt: "run" };
    }
    return { worldbook: [...worldbook, entry("own")] };
  });
  expect(stored.worldbook.map(({ id }) => id)).toEqual(["a", "run", "own"]);
});

test("an edit whose place has gone answers null, a failed one says why, and the next one works", async () => {
  expect(await store().editProject("p1", () => null)).toBeNull();
  expect(await store().editProject("gone", () => ({}))).toBeNull();
  const broken = () => {
    throw new Error("磁盘已满");
  };
  await expect(store().editProject("p1", broken)).rejects.toThrow("磁盘已满");
  expect(await store().updateChapter("p1", "gone", {})).toBeNull();
  expect(await store().updateProject("p1", { title: "新名" })).toMatchObject({ title: "新名" });
});

test("a save with nothing before it is sent at once", () => {
  void store().updateChapter("p1", "c1", { content: "最后一句" });
  expect(calls).toHaveLength(1);
});

test("the cache answers until it is forced, and outlives a project that has gone", async () => {
  await store().loadDetail("p1");
  await store().loadDetail("p1");
  expect(calls).toHaveLength(1);

  script({ "projects.get": () => null });
  expect(await store().loadDetail("p1", true)).toBeNull();
  expect(store().details.p1?.title).toBe("长河");
  expect(store().detailLoading).toBeNull();
});

test("local patches change only cached copies; removing drops the project here too", async () => {
  store().patchChapterLocal("p1", "c1", { title: "序" });
  store().patchProjectLocal("p1", { title: "序" });
  expect(store().details).toEqual({});

  await store().loadDetail("p1");
  store().patchChapterLocal("p1", "c2", { title: "序" });
  expect(store().details.p1?.volumes[0]?.chapters).toEqual([
    { id: "c1", content: "旧" },
    { id: "c2", title: "序" },
  ]);

  await store().remove("p1");
  expect(store().details).toEqual({});
  script({});
  await expect(store().remove("p1")).rejects.toThrow();
});
