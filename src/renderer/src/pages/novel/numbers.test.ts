import { expect, test } from "vitest";
import { changePercent } from "./changePercent.ts";
import { clampInt } from "./clampInt.ts";

test("a typed number is read as far as it is whole, and kept in its range", () => {
  const read = (text: string) => clampInt(text, 0, 50, 20);
  expect(["7.9", "3卷", " 12", "99", "-3", "0x10", "", "卷"].map(read)).toEqual([
    7, 3, 12, 50, 0, 0, 20, 20,
  ]);
});

test("halves of a percent are rounded upward before the sign goes", () => {
  expect([changePercent(8, 7), changePercent(8, 9), changePercent(5, 5)]).toEqual([12, 13, 0]);
});
