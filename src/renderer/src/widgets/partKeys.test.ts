import { expect, test } from "vitest";
import { partKeys } from "./partKeys.ts";

test("only the parts that changed get new names", () => {
  const keysOf = partKeys();
  expect(keysOf(["a", "b", "c"])).toEqual([0, 1, 2]);
  expect(keysOf(["a", "b1", "b2", "c"])).toEqual([0, 1, 3, 2]);
  expect(keysOf(["a", "c"])).toEqual([0, 2]);
  expect(keysOf(["a", "a", "c"])).toEqual([0, 4, 2]);
  expect(keysOf([])).toEqual([]);
});
