import { expect, test } from "vitest";
import { cnNumber } from "./numberedHeading.ts";

test("Chinese numerals are read up to 99", () => {
  const numbers = ["007", "十", "十五", "二十", "九十九", "〇", "八", "一百", "1十", "两"];
  expect(numbers.map(cnNumber)).toEqual([7, 10, 15, 20, 99, 0, 8, 0, 0, 0]);
});
