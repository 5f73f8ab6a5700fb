/*
 * Checks numbers in digits and in Chinese numerals, and that a thousand or more in numerals, bare
 * digit rows and texts without a number give NaN.
 */
import { expect, test } from "vitest";
import { parseIntcn } from "./chineseNumbers.ts";

test.each<[string, number]>([
  ["第12章", 12],
  ["第一章", 1],
  ["十", 10],
  ["十二", 12],
  ["二十", 20],
  ["二十三", 23],
  ["百", 100],
  ["两百", 200],
  ["一百二十三", 123],
  ["一百五", 105],
  ["第一百零五章", 105],
  ["三千", Number.NaN],
  ["一千二百", Number.NaN],
  ["一二", Number.NaN],
  ["终章", Number.NaN],
  ["", Number.NaN],
])("%s is read as %d", (text, number) => {
  // `toBe` holds NaN equal to NaN.
  expect(parseIntcn(text)).toBe(number);
});
