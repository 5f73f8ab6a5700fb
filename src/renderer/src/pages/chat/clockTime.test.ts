/*
 * Builds its dates from local parts, so the expected times hold in any time zone, and covers
 * midnight and an invalid date.
 */
import { expect, test } from "vitest";
import { clockTime } from "./clockTime.ts";

test.each([
  [new Date(2026, 0, 2, 0, 5).toISOString(), "00:05"],
  [new Date(2026, 0, 2, 19, 30).toISOString(), "19:30"],
  ["昨天", ""],
])("%s is %j", (iso, text) => {
  expect(clockTime(iso)).toBe(text);
});
