/*
 * Checks the places themselves: a refused write is tried again every 5000 ms with the newest
 * value, and removing a work clears its places.
 */
import { expect, test, vi } from "vitest";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { useProjects } from "../projects/projects.ts";
import { typedUnder, writeTyped } from "./typedPlaces.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

test("a text that the disk refused doesn't take the place of the one typed since", async () => {
  vi.useFakeTimers();
  script({ "typed.keep": () => Promise.reject(new Error("磁盘已满")) });
  expect(await writeTyped("message/text", "雨")).toBe(false);
  // This write never settles, so the place still counts as refused when the retry comes. The retry
  // sends what the place holds by then, not the "雨" that failed.
  script({ "typed.keep": () => later<void>().promise });
  void writeTyped("message/text", "雨停了");
  await vi.advanceTimersByTimeAsync(10_000);
  expect(calls.at(-1)).toEqual(["typed.keep", "message/text", "雨停了"]);
  vi.useRealTimers();
});

test("a text is tried until the disk takes it", async () => {
  vi.useFakeTimers();
  script({ "typed.keep": () => Promise.reject(new Error("磁盘已满")) });
  await writeTyped("message/text", "雨");
  // Tries after 5 and 10 seconds are refused too, and each failure sets the next timer. The one at
  // 15 seconds meets a disk that accepts.
  await vi.advanceTimersByTimeAsync(10_000);
  script({ "typed.keep": () => {} });
  await vi.advanceTimersByTimeAsync(5000);
  expect(calls).toEqual([["typed.keep", "message/text", "雨"]]);
  vi.useRealTimers();
});

test("what was typed for a work goes with it, also before its page was opened", async () => {
  script({ "projects.remove": () => {} });
  await writeTyped("scripts/p/c1/parse", "雨");
  await writeTyped("scripts/other/c1/parse", "雪");
  // Its place doesn't name the work, so it is found by the `projectId` in its value.
  await writeTyped("synopsis/edit", { projectId: "p", text: "雾" });
  await useProjects.getState().remove("p");
  expect(typedUnder("synopsis")).toEqual({});
  expect(typedUnder("scripts")).toEqual({ "other/c1/parse": "雪" });
});
