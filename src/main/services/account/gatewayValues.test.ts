import { expect, test } from "vitest";
import { num, round } from "./gatewayValues.ts";

test.each([
  [" 4.2 ", 4.2],
  ["1e3", 1000],
  [null, 0],
  [false, 0],
  ["  ", 0],
  [undefined, 9],
  ["0x10", 9],
  [["7"], 9],
  ["x", 9],
  [Number.POSITIVE_INFINITY, 9],
])("%j reads as %d", (value, expected) => {
  expect(num(value, 9)).toBe(expected);
});

test("halves are rounded up", () => {
  expect([round(0.00005), round(-0.00005), round(1.25, 1)]).toEqual([0.0001, -0, 1.3]);
});
