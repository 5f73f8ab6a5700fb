/*
 * Checks what the script writer opens when the remembered chapter is gone, and when an answer
 * arrives after a newer choice. Promises that are given by hand fix the order of events. The tests
 * share one store, so each sets the state it relies on.
 */
import { expect, test, vi } from "vitest";
import type { Project, ProjectBrief } from "../../../../shared/types/project.ts";
import { later, script } from "../../api/scriptedApi.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import {
  chooseWork,
  enterWriter,
  openWork,
  toFreeMode,
  useScriptWriter,
} from "./useScriptWriter.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));
// Runs before the imports, so the stubs are in place when the modules under test are loaded.
vi.hoisted(() => {
  vi.stubGlobal("location", { hash: "#/scriptWriter" });
  vi.stubGlobal("window", new EventTarget());
});

test("without its chosen chapter a work shows its first one", () => {
  const chapters = [{ id: "one" }, { id: "two" }];
  const details = { a: { id: "a", volumes: [{ chapters }] } as unknown as Project };
  const state = { ...useScriptWriter.getState(), projectId: "a", reading: "open" as const };
  const shown = (chapterId: string, mode: "work" | "free" = "work") =>
    openWork({ ...state, mode, chapterIds: { a: chapterId } }, details).chapter?.id;
  expect(shown("two")).toBe("two");
  // No chapter has this id, so the search finds nothing and the first chapter, "one", steps in.
  expect(shown("gone")).toBe("one");
  expect(shown("two", "free")).toBeUndefined();
});

test("a work that comes late opens nothing in the place of the one chosen since", async () => {
  const [slow, chosen] = [later<Project | null>(), later<Project | null>()];
  script({ "projects.get": (id) => (id === "slow" ? slow : chosen).promise });
  chooseWork("slow");
  chooseWork("chosen");
  slow.give({ id: "slow", volumes: [] } as unknown as Project);
  // Once the detail is stored, the late answer has truly arrived, and the next check can't pass
  // too early.
  await vi.waitFor(() => expect(useProjects.getState().details.slow).toBeDefined());
  expect(useScriptWriter.getState()).toMatchObject({ projectId: "chosen", reading: "loading" });
  chosen.give(null);
  await vi.waitFor(() => expect(useScriptWriter.getState().reading).toBe("missing"));
});

test("works that are listed late open none in the place of the free mode chosen since", async () => {
  const works = later<ProjectBrief[]>();
  script({ "projects.list": () => works.promise });
  const visit = enterWriter();
  // The list is still unread, so the early return for free mode isn't taken and the read count
  // rises, which stops the visit from choosing a work.
  toFreeMode();
  works.give([{ id: "work", kind: "short_drama", title: "潮信" } as ProjectBrief]);
  await visit;
  expect(useScriptWriter.getState()).toMatchObject({ mode: "free", isListed: true });
});
