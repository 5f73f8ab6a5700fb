/*
 * Checks how long toasts stay and how pushes reach their listeners. Timers are faked before each
 * test, so toasts leave only as the clock is moved by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { push } from "../../api/scriptedApi.ts";
import { connectPushes, onPipelineEvent, onSkillsChanged, useUi } from "./ui.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const shown = () => useUi.getState().toasts.map(({ text, kind }) => `${kind}: ${text}`);

test("each toast leaves 3600 ms after it came, equal ones too", () => {
  const { toast } = useUi.getState();
  // Both come at the same faked moment, so only the random part of their ids tells them apart.
  toast("已保存");
  toast("已保存");
  vi.advanceTimersByTime(1000);
  toast("失败", "error");
  // That makes 3599 ms for the first two, one short of their end. The error came at 1000 and
  // leaves at 4600.
  vi.advanceTimersByTime(2599);
  expect(shown()).toEqual(["info: 已保存", "info: 已保存", "error: 失败"]);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual(["error: 失败"]);
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual([]);
});

test("a toast may stay longer, and its action takes it away", () => {
  const { toast } = useUi.getState();
  const undone: string[] = [];
  for (const name of ["first", "second"]) {
    const action = { label: "撤销", press: () => undone.push(name) };
    toast(name, "success", { action, lasts: 10_000 });
  }
  vi.advanceTimersByTime(9999);
  // Pressing removes the toast before it calls the action. Its timer still runs, but then finds
  // nothing to remove.
  useUi.getState().toasts[0]?.action?.press();
  expect(undone).toEqual(["first"]);
  expect(shown()).toEqual(["success: second"]);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual([]);
});

test("one subscription serves all listeners, who come and go", () => {
  const event = {
    sessionId: "",
    requestId: "r1",
    stage: "planning",
    progress: 2,
    label: "",
  } as const;
  const heard: string[] = [];
  const stopFirst = onPipelineEvent(({ requestId }) => heard.push(`first ${requestId}`));
  onPipelineEvent(({ requestId }) => heard.push(`second ${requestId}`));
  onSkillsChanged(() => heard.push("skills"));

  const disconnect = connectPushes();
  push("pipelineEvent", event);
  push("skillsChanged", undefined);
  stopFirst();
  push("pipelineEvent", event);
  // The second listener and the one for skills are still registered, so the silence after this
  // comes from the ended subscription.
  disconnect();
  push("pipelineEvent", event);
  expect(heard).toEqual(["first r1", "second r1", "skills", "second r1"]);
});
