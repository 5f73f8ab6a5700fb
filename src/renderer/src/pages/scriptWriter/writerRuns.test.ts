import { expect, test, vi } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import { calls, later, push, script } from "../../api/scriptedApi.ts";
import { usePipelines } from "../../stores/pipelines/pipelines.ts";
import { problemOf, standingFailures } from "../../stores/pipelines/standingFailures.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { connectPushes, useUi } from "../../stores/ui/ui.ts";
import { chooseWork, openWork, useScriptWriter } from "./useScriptWriter.ts";
import { startWriterRun } from "./writerRuns.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));
vi.hoisted(() => {
  vi.stubGlobal("location", { hash: "#/scriptWriter" });
  vi.stubGlobal("window", new EventTarget());
});

connectPushes();
usePipelines.getState().attach();

test("a run is told to whoever has its work open; another work stays as it is", async () => {
  let runs = 0;
  script({
    "projects.list": () => [],
    "projects.get": (id) => ({ id, volumes: [] }) as unknown as Project,
    "pipeline.run": () => {
      runs += 1;
      return { requestId: `r${runs}` };
    },
  });
  const end = (requestId: string) =>
    push("pipelineEvent", {
      sessionId: "",
      requestId,
      stage: "done",
      progress: 100,
      label: "",
      result: { kind: "episode-scenes", ok: true, text: "", message: `${requestId} 拆出 3 场` },
    });
  const told = () => useUi.getState().toasts.map(({ text }) => text);
  const reads = () => calls.filter(([name]) => name === "projects.get").map(([, id]) => id);
  const open = async (id: string) => {
    chooseWork(id);
    await vi.waitFor(() => expect(useScriptWriter.getState().reading).toBe("open"));
  };

  await open("a");
  await startWriterRun("episode-scenes", "a", { targetId: "one" });
  await startWriterRun("episode-scenes", "a", { targetId: "two" });
  end("r1");
  expect(told()).toContain("r1 拆出 3 场");
  await vi.waitFor(() => expect(reads()).toEqual(["a", "a"]));

  await open("b");
  end("r2");
  expect(told()).not.toContain("r2 拆出 3 场");
  expect(reads()).toEqual(["a", "a", "b"]);

  // Nobody else would tell what became of it.
  await open("a");
  expect(told()).toContain("r2 拆出 3 场");
});

test("what a run didn't bring stays until it is tried again", async () => {
  script({
    "projects.get": (id) => ({ id, volumes: [] }) as unknown as Project,
    "pipeline.run": () => ({ requestId: "short" }),
  });
  const volumes = [{ id: "v", chapters: [{ id: "c", title: "灯塔" }] }];
  useProjects.setState({ details: { a: { id: "a", volumes } as unknown as Project } });
  await startWriterRun("scene-shots", "a", { targetId: "c" });
  const shortfall = "写到第 8 场停下了";
  const end = (requestId: string) =>
    push("pipelineEvent", {
      sessionId: "",
      requestId,
      stage: "done",
      progress: 100,
      label: "",
      result: {
        kind: "scene-shots",
        ok: true,
        text: "",
        message: `写了 3 镜。${shortfall}`,
        shortfall,
      },
    });
  end("short");
  // Why is said once, where it stands; another episode may be open.
  expect(useUi.getState().toasts.at(-1)?.text).toBe("「灯塔」生成分镜不完整：写了 3 镜。");
  const standing = () => standingFailures(usePipelines.getState().running, "a").map(problemOf);
  expect(standing()).toEqual([shortfall]);
  script({
    "projects.get": (id) => ({ id, volumes: [] }) as unknown as Project,
    "pipeline.run": () => ({ requestId: "again" }),
    "pipeline.cancel": () => true,
  });
  await startWriterRun("scene-shots", "a", { targetId: "c" });
  expect(standing()).toEqual([]);
  // A cancelled run tells what it kept after its end.
  await usePipelines.getState().cancel("again");
  expect(standing()).toEqual([]);
  end("again");
  expect(standing()).toEqual([shortfall]);
});

test("without its chosen chapter a work shows its first one", () => {
  const chapters = [{ id: "one" }, { id: "two" }];
  const details = { a: { id: "a", volumes: [{ chapters }] } as unknown as Project };
  const state = { ...useScriptWriter.getState(), projectId: "a" };
  const shown = (chapterId: string, mode: "work" | "free" = "work") =>
    openWork({ ...state, mode, chapterIds: { a: chapterId } }, details).chapter?.id;
  expect(shown("two")).toBe("two");
  expect(shown("gone")).toBe("one");
  expect(shown("two", "free")).toBeUndefined();
});

test("a work that comes late opens nothing in the place of the one chosen since", async () => {
  const [slow, chosen] = [later<Project | null>(), later<Project | null>()];
  script({ "projects.get": (id) => (id === "slow" ? slow : chosen).promise });
  chooseWork("slow");
  chooseWork("chosen");
  slow.give({ id: "slow", volumes: [] } as unknown as Project);
  await vi.waitFor(() => expect(useProjects.getState().details.slow).toBeDefined());
  expect(useScriptWriter.getState()).toMatchObject({ projectId: "chosen", reading: "loading" });
  chosen.give(null);
  await vi.waitFor(() => expect(useScriptWriter.getState().reading).toBe("missing"));
});
