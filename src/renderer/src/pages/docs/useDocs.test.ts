import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { later, script } from "../../api/scriptedApi.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { docsSaver } from "./docsSaver.ts";
import { useDocs } from "./useDocs.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const doc = (id: string, content = "") =>
  ({ id, title: `${id}.md`, kind: "note", content, updatedAt: "" }) as WorkspaceDoc;
const project = (docs?: WorkspaceDoc[], id = "p") =>
  ({
    id,
    title: "",
    premise: "",
    volumes: [],
    updatedAt: "2025-01-01",
    docs,
  }) as unknown as Project;

/** What the core has. */
let stored: Project;
const store = (_: string, { docs }: Partial<Project>) => {
  stored = { ...stored, docs };
  return stored;
};
const studio = () => useDocs.getState();
const texts = (docs: WorkspaceDoc[] = []) => docs.map(({ id, content }) => `${id}:${content}`);
const toasts = () => useUi.getState().toasts.map(({ text }) => text);

beforeEach(() => {
  vi.useFakeTimers();
  useUi.setState({ toasts: [] });
  stored = project([doc("a"), doc("b")]);
  script({ "projects.get": () => stored, "projects.update": store });
  studio().enter(stored);
});
afterEach(async () => {
  studio().leave();
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

test("an empty list stays empty; only a missing one gets documents, stored with the first change", async () => {
  studio().enter(project([], "empty"));
  expect(studio()).toMatchObject({ docs: [], storedAt: "2025-01-01" });
  studio().enter(project(undefined, "old"));
  expect(studio()).toMatchObject({ storedAt: null, panes: { a: { activeId: "doc-old-story" } } });
  expect(stored.docs).toHaveLength(2);
  studio().updateContent("doc-old-note", "");
  await vi.advanceTimersByTimeAsync(1000);
  expect(stored.docs).toHaveLength(2);
  studio().updateContent("doc-old-story", "雨");
  await vi.advanceTimersByTimeAsync(500);
  expect(stored.docs).toHaveLength(4);
});

test("what is written and deleted while a refresh reads counts, what others added stays", async () => {
  const answer = later<Project>();
  script({ "projects.get": () => answer.promise, "projects.update": store });
  const refreshed = studio().refresh();
  await vi.advanceTimersByTimeAsync(0);
  studio().updateContent("a", "新");
  studio().removeDoc(doc("b"));
  await vi.advanceTimersByTimeAsync(500);
  expect(texts(stored.docs)).toEqual(["a:新"]);
  answer.give(project([doc("a"), doc("b"), doc("other")]));
  await refreshed;
  expect(texts(studio().docs)).toEqual(["a:新", "other:"]);
  expect(docsSaver.saves.getState().p).toMatchObject({ changed: true });
  await vi.advanceTimersByTimeAsync(500);
  expect(texts(stored.docs)).toEqual(["a:新", "other:"]);
});

test("what is written while a refresh still saves doesn't write over what others added", async () => {
  studio().updateContent("a", "一");
  const refreshed = studio().refresh();
  studio().updateContent("a", "一二");
  stored = project([doc("a", "一"), doc("other")]);
  await refreshed;
  await vi.advanceTimersByTimeAsync(500);
  expect(texts(stored.docs)).toEqual(["a:一二", "other:", "b:"]);
});

test("a refresh that answers after another work was opened changes nothing there", async () => {
  const answer = later<Project>();
  script({ "projects.get": () => answer.promise, "projects.update": store });
  const refreshed = studio().refresh();
  await vi.advanceTimersByTimeAsync(0);
  studio().leave();
  studio().enter(project([doc("x")], "other"));
  answer.give(stored);
  await refreshed;
  expect(texts(studio().docs)).toEqual(["x:"]);
  expect(toasts()).toEqual([]);
});

test("a text that couldn't be stored is told, opens again and is stored soon", async () => {
  script({ "projects.update": () => Promise.reject(new Error("磁盘已满")) });
  studio().updateContent("a", "新");
  studio().leave();
  await vi.advanceTimersByTimeAsync(0);
  expect(toasts()).toEqual(["文档保存失败：磁盘已满"]);
  script({ "projects.update": store });
  studio().enter(stored);
  expect(texts(studio().docs)).toEqual(["a:新", "b:"]);
  await vi.advanceTimersByTimeAsync(500);
  expect(texts(stored.docs)).toEqual(["a:新", "b:"]);
});

test("a taken title is numbered for a new document and refused to an old one", () => {
  studio().createDoc("note", "A");
  expect(studio().docs.at(-1)?.title).toBe("A 2.md");
  expect(studio().renameDoc(doc("b"), "A.MD")).toBe(false);
  expect(toasts()).toContain("工作区里已有同名文档，请换一个名字");
  expect(studio().renameDoc(doc("b"), "B")).toBe(true);
  expect(studio().docs[1]?.title).toBe("B.md");
});

test("the right pane takes what is opened while it shows, and keeps its tabs hidden", () => {
  studio().toggleSplit();
  expect(studio()).toMatchObject({ activePane: "b", panes: { b: { tabs: ["a"] } } });
  studio().openDocument("b");
  studio().setSplitRatio(10);
  expect(studio()).toMatchObject({ splitRatio: 26, panes: { b: { tabs: ["a", "b"] } } });
  studio().toggleSplit();
  studio().removeDoc(doc("a"));
  expect(studio().panes).toEqual({
    a: { tabs: [], activeId: null },
    b: { tabs: ["b"], activeId: "b" },
  });
  studio().toggleSplit();
  expect(studio()).toMatchObject({ splitRatio: 50, panes: { b: { tabs: ["b"] } } });
});
