/*
 * Follows runs through the pipelines store from their start to their end, with a scripted bridge
 * that answers calls and pushes events. The tests share one store and one subscription, made once
 * at the top, so the records are emptied before each test. They check what a record keeps from one
 * event to the next, when a press starts a new run, and which failures still stand.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { PipelineEvent, PipelineResult } from "../../../../shared/types/pipeline.ts";
import { push, script } from "../../api/scriptedApi.ts";
import { connectPushes } from "../ui/ui.ts";
import { useRunQuestion } from "./askToRun.ts";
import { endRunsOn, usePipelines } from "./pipelines.ts";
import { standingFailures } from "./standingFailures.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

connectPushes();
const { attach, run, cancel, dismiss } = usePipelines.getState();
attach();

const request = { kind: "outline", projectId: "p1" } as const;
const result = { kind: "outline", ok: true, text: "", message: "好" } satisfies PipelineResult;
const record = () => usePipelines.getState().running.r1;

/**
 * Pushes one event for r1, halfway through by default; a test names only the fields that it is
 * about.
 */
function happen(event: Partial<PipelineEvent>): void {
  push("pipelineEvent", {
    sessionId: "",
    requestId: "r1",
    stage: "generating",
    progress: 50,
    label: "生成大纲",
    ...event,
  });
}

beforeEach(() => {
  usePipelines.setState({ running: {} });
  script({ "pipeline.run": () => ({ requestId: "r1" }), "pipeline.cancel": () => false });
});

test("a run keeps its label, and its result until a newer one comes", async () => {
  expect(await run(request, "")).toBe("r1");
  expect(record()).toMatchObject({ stage: "planning", progress: 0, done: false });
  happen({ detail: "第一步", result });
  happen({ progress: 60 });
  // The empty label given at the start wins over the event's, since only null or undefined falls
  // back to it. The result is carried over from the event before, but the detail isn't.
  expect(record()).toMatchObject({ kind: "outline", label: "", progress: 60, result });
  expect(record()?.detail).toBeUndefined();
});

test("a button that is pressed twice starts one run, and a new one after its end", async () => {
  const asked: string[] = [];
  script({ "pipeline.run": () => ({ requestId: `r${asked.push("")}` }) });
  const presses = [
    run(request, ""),
    run({ ...request }, ""),
    run({ ...request, projectId: "p2" }, ""),
  ];
  expect(await Promise.all(presses)).toEqual(["r1", "r1", "r2"]);
  // This press comes within a second of the recorded start. JSON.stringify drops the undefined
  // overwrite that askToRun adds, so the stored request still matches and r1 is answered.
  expect(await run(request, "")).toBe("r1");
  happen({ stage: "done", result });
  expect(await run(request, "")).toBe("r3");
});

test("what is being made is made once more only if the creator agrees", async () => {
  let runs = 0;
  script({ "pipeline.run": () => ({ requestId: `r${++runs}` }) });
  await run(request, "");
  // Five seconds are past the one second that counts as the same press. Only Date is faked, so
  // waitFor can still use real timers.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 5000 });
  onTestFinished(() => void vi.useRealTimers());
  // The declined round starts nothing, which is why the agreed one gets r2 and not r3.
  for (const [answer, requestId] of [
    [null, null],
    [{ overwrite: true }, "r2"],
  ] as const) {
    const again = run(request, "");
    await vi.waitFor(() => expect(useRunQuestion.getState().asked).not.toBeNull());
    useRunQuestion.getState().asked?.answer(answer);
    expect(await again).toBe(requestId);
  }
});

test("a run that ended before its start was answered stays ended", async () => {
  script({
    "pipeline.run": () => {
      // The event makes a record before the start has an answer. When the answer comes, the
      // recorded stage, done and error win over the starting values, while kind, label and request
      // are filled in from the call.
      happen({ stage: "error", progress: 100, detail: "作品不存在" });
      return { requestId: "r1" };
    },
  });
  await run(request, "故事大纲");
  expect(record()).toMatchObject({
    kind: "outline",
    label: "故事大纲",
    stage: "error",
    done: true,
    error: "作品不存在",
  });
});

test("a cancelled run is done at once; its last event brings the final words", async () => {
  await run(request, "故事大纲");
  // The scripted cancel answers false, which the store doesn't look at: a call that doesn't reject
  // is enough to mark a running run as cancelled.
  await cancel("r1");
  expect(record()).toMatchObject({ stage: "error", done: true, error: "已取消" });
  happen({ stage: "error", detail: "流水线已取消。" });
  expect(record()?.error).toBe("流水线已取消。");
  happen({ stage: "error", detail: "" });
  expect(record()?.error).toBe("生成失败");
  const failures = () => standingFailures(usePipelines.getState().running, "p1").length;
  expect(failures()).toBe(0);
  // A result that is ok lifts the cancelled mark, so the shortfall now counts as a problem.
  happen({ stage: "done", result: { ...result, shortfall: "做好的部分留着" } });
  expect(failures()).toBe(1);
});

test("a cancel that comes too late leaves the outcome", async () => {
  // No run was started here, so the record comes from the event alone: it has no kind and takes
  // the event's label.
  happen({ stage: "done", result });
  await cancel("r1");
  expect(record()).toMatchObject({ kind: "", label: "生成大纲", stage: "done", result });
  expect(record()?.error).toBeUndefined();
});

test("a refused start records nothing", async () => {
  script({});
  expect(await run(request, "故事大纲")).toBeNull();
  expect(usePipelines.getState().running).toEqual({});
});

test("a failure stands until it is dismissed or tried again, and doesn't come back after that", async () => {
  await run(request, "故事大纲");
  happen({ stage: "error", detail: "余额不足" });
  const failures = () => standingFailures(usePipelines.getState().running, "p1").length;
  expect(failures()).toBe(1);
  script({ "pipeline.run": () => ({ requestId: "r2" }) });
  // r2 has the same work, kind and target and stands later in the record, which hides the failure
  // of r1. Dismissing r2 below doesn't bring r1 back, because r2 stays in the record.
  await run(request, "故事大纲");
  expect(failures()).toBe(0);
  happen({ requestId: "r2", stage: "error", detail: "余额不足" });
  expect(failures()).toBe(1);
  dismiss("r2");
  expect(failures()).toBe(0);
});

test("what is deleted is written on no more, and leaves no failure that can't be tried again", async () => {
  const cancelled = vi.fn();
  script({ "pipeline.run": () => ({ requestId: "r1" }), "pipeline.cancel": cancelled });
  await run({ kind: "chapter-draft", projectId: "p1", targetId: "c1" }, "本章正文");
  endRunsOn("c2");
  expect(cancelled).not.toHaveBeenCalled();
  endRunsOn("c1");
  expect(cancelled).toHaveBeenCalledWith("r1");
  // This comes before the cancel's answer is handled, so the run ends as a real failure and not as
  // a cancelled one. The second endRunsOn finds it done and dismisses it.
  happen({ stage: "error", detail: "余额不足" });
  endRunsOn("c1");
  expect(standingFailures(usePipelines.getState().running, "p1")).toEqual([]);
});
