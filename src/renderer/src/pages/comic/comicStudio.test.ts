import { beforeEach, expect, test, vi } from "vitest";
import type { Project, ProjectBrief } from "../../../../shared/types/project.ts";
import { later, script } from "../../api/scriptedApi.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useComicStudio } from "./comicStudio.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const brief = (id: string, updatedAt: string) =>
  ({ id, kind: "comic_drama", updatedAt }) as ProjectBrief;
const LIST = [brief("old", "2025-01"), brief("new", "2025-02")];
const tasks = () => [];
const work = (id: string) => ({ id, updatedAt: "2025-03" }) as Project;
const studio = () => useComicStudio.getState();

beforeEach(() => useComicStudio.setState(useComicStudio.getInitialState(), true));

test("the studio is loading until its first work is there", async () => {
  const first = later<Project | null>();
  script({
    "projects.list": () => LIST,
    "projects.get": () => first.promise,
    "doubao.tasks": tasks,
  });
  const opened = studio().open();
  await vi.waitFor(() => expect(studio().projectId).toBe("new"));
  expect(studio().shown).toEqual({ state: "loading" });
  first.give(work("new"));
  await opened;
  expect(studio().shown).toEqual({ state: "work", projectId: "new" });
});

test("what can't be read says so, and can be read again", async () => {
  const refuse = () => {
    throw new Error("磁盘没有响应");
  };
  script({ "projects.list": refuse, "doubao.tasks": tasks });
  await studio().open();
  expect(studio().shown).toEqual({ state: "failed", message: "磁盘没有响应" });
  script({ "projects.list": () => LIST, "projects.get": refuse, "doubao.tasks": tasks });
  await studio().open();
  expect(studio().shown).toEqual({ state: "failed", message: "磁盘没有响应" });
  script({ "projects.list": () => LIST, "projects.get": work, "doubao.tasks": tasks });
  await studio().open();
  expect(studio().shown).toEqual({ state: "work", projectId: "new" });
});

test("a later visit finds the chosen work, or the first when that has gone", async () => {
  script({ "projects.list": () => LIST, "projects.get": work, "doubao.tasks": tasks });
  await studio().open();
  await studio().choose("old");
  const opened = studio().open();
  expect(studio().shown).toEqual({ state: "work", projectId: "old" });
  await opened;
  expect(studio().shown).toEqual({ state: "work", projectId: "old" });
  script({ "projects.list": () => LIST.slice(1), "projects.get": work, "doubao.tasks": tasks });
  await studio().open();
  expect(studio().shown).toEqual({ state: "work", projectId: "new" });
});

test("an answer for a work no longer chosen stays out of sight", async () => {
  const slow = later<Project | null>();
  script({
    "projects.list": () => LIST,
    "projects.get": (id) => (id === "old" ? slow.promise : work(id)),
    "doubao.tasks": tasks,
  });
  await studio().open();
  const chosen = studio().choose("old");
  await studio().choose("new");
  slow.give(work("old"));
  await chosen;
  expect(studio().shown).toEqual({ state: "work", projectId: "new" });

  studio().workChanged({ ...work("old"), updatedAt: "2025-04" });
  expect(studio().shown).toEqual({ state: "work", projectId: "new" });
  expect(studio().briefs.map(({ updatedAt }) => updatedAt)).toEqual(["2025-02", "2025-04"]);
  expect(useProjects.getState().details.new).toEqual(work("new"));
});
