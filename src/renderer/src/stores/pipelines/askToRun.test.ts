/*
 * Drives the pipelines store and its question together over a scripted bridge, and checks which
 * request reaches pipeline.run. A test starts a run, waits for the question to show up in
 * useRunQuestion, answers it in the creator's place and then reads the recorded calls.
 */
import { expect, test, vi } from "vitest";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { calls, script } from "../../api/scriptedApi.ts";
import { useRunQuestion } from "./askToRun.ts";
import { usePipelines } from "./pipelines.ts";

// Vitest lifts vi.mock above the imports, so the stores get the scripted api from the start.
vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const project = {
  id: "p",
  target: { volumes: 3, chaptersPerVolume: 1, wordsPerChapter: 2500 },
  volumes: [{ id: "v", premise: "登岛寻父", chapters: [] as unknown[] }],
} as Project;
const outline = { kind: "outline", projectId: "p" } as const;
const again = { ...outline, overwrite: true, resume: true };

test.each<[string, PipelineRequest, "agree" | "decline" | "fill", object | null]>([
  ["starts when the creator agrees", outline, "agree", { ...outline, overwrite: true }],
  ["doesn't start when the creator declines", outline, "decline", null],
  ["makes only what is missing", outline, "fill", { ...outline, resume: true }],
  ["is asked about anew when it is tried again", again, "agree", again],
])("a run that takes the place of something %s", async (_, request, answer, sent) => {
  script({ "projects.get": () => project, "pipeline.run": () => ({ requestId: "r" }) });
  // An unfinished outline run from an earlier case would count as the same work and bring up the
  // other question, for which no project is loaded.
  usePipelines.setState({ running: {} });
  // Both presses are made before anything is awaited, so the second finds the first one's pending
  // promise and shares its question and its id.
  const presses = [request, request].map((each) => usePipelines.getState().run(each, ""));
  const asked = await vi.waitUntil(() => useRunQuestion.getState().asked);
  expect(calls).toEqual([["projects.get", "p"]]);
  asked.answer({ agree: asked.agreed, decline: null, fill: { resume: true } }[answer]);
  expect(await Promise.all(presses)).toEqual(sent ? ["r", "r"] : [null, null]);
  // toEqual passes over keys that are undefined, such as the overwrite that askToRun clears before
  // it adds the answer.
  expect(calls.slice(1)).toEqual(sent ? [["pipeline.run", sent]] : []);
  expect(useRunQuestion.getState().asked).toBeNull();
});

test("a question that another one takes the place of counts as declined", async () => {
  script({ "projects.get": () => project, "pipeline.run": () => ({ requestId: "r" }) });
  usePipelines.setState({ running: {} });
  const { run } = usePipelines.getState();
  const starts = [run(outline, ""), run({ ...outline, instruction: "写得爽快" }, "")];
  expect(await starts[0]).toBeNull();
  // The old question is answered and the new one set in one synchronous step, so once the first
  // run has given null, asked holds the second question.
  useRunQuestion.getState().asked?.answer({ overwrite: true });
  expect(await starts[1]).toBe("r");
  expect(useRunQuestion.getState().asked).toBeNull();
});

test.each<PipelineRequest>([
  { kind: "chapter-draft", projectId: "p", targetId: "c" },
  // Its page asked by itself.
  { kind: "scene-shots", projectId: "p", targetId: "c", overwrite: true },
])("$kind starts at once", async (request) => {
  script({ "pipeline.run": () => ({ requestId: "r" }) });
  await usePipelines.getState().run(request, "");
  expect(calls).toEqual([["pipeline.run", request]]);
});
