import { expect, test, vi } from "vitest";
import { calls, script } from "../../api/scriptedApi.ts";
import { followReplaced } from "./replacedWorks.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

test("what a sync brings a little later is looked for while the window has the focus", async () => {
  vi.useFakeTimers();
  let hasFocus = true;
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", { hasFocus: () => hasFocus });
  const looks = async (event = "") => {
    script({ "app.lookAgain": () => {}, "typed.all": () => ({}) });
    window.dispatchEvent(new Event(event));
    await vi.advanceTimersByTimeAsync(10_000);
    return calls.filter(([name]) => name === "typed.all").length;
  };
  const stop = followReplaced();
  expect(await looks()).toBe(2);
  hasFocus = false;
  expect(await looks()).toBe(0);
  expect(await looks("focus")).toBe(1);
  stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
