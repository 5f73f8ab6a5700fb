import { expect, test } from "vitest";
import { clampInt } from "./clampInt.ts";

test("a typed number is read as far as it is whole, and brought into its range", () => {
  const read = (text: string) => clampInt(text, 0, 50, 20);
  expect(["7.9", "3卷", " 12", "99", "-3", "0x10", "", "卷"].map(read)).toEqual([
    7, 3, 12, 50, 0, 0, 20, 20,
  ]);
});
