import { expect, test } from "vitest";
import { changePercent } from "./changePercent.ts";

test("halves of a percent are rounded upward before the sign goes", () => {
  expect([changePercent(8, 7), changePercent(8, 9), changePercent(5, 5)]).toEqual([12, 13, 0]);
});
