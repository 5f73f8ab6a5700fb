import { expect, test } from "vitest";
import { readNumber } from "./chineseNumbers.ts";

test.each<[string, number]>([
  ["7", 7],
  ["007", 7],
  [" １２ ", 12],
  ["〇", 0],
  ["两", 2],
  ["十", 10],
  ["十二", 12],
  ["二十三", 23],
  ["百", 100],
  ["两百", 200],
  ["一百五", 105],
  ["一百零五", 105],
  ["一百一十三", 113],
  ["一〇一", 101],
  ["三千", 3000],
  ["一千零二十", 1020],
  ["一二", Number.NaN],
  ["十十", Number.NaN],
  ["终", Number.NaN],
  ["", Number.NaN],
])("%s is read as %d", (text, number) => {
  expect(readNumber(text)).toBe(number);
});
