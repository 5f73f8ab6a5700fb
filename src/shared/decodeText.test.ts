import { expect, test } from "vitest";
import { decodeText } from "./decodeText.ts";

const TRADITIONAL = "燈塔裡的人在下雨。";

test.each([
  ["UTF-8", Buffer.from("灯塔", "utf8"), "灯塔"],
  ["UTF-8 with its mark", Buffer.from("\uFEFF灯塔", "utf8"), "灯塔"],
  [
    "UTF-8, cut in the middle of a character",
    Buffer.from("灯塔下着雨").subarray(0, -1),
    "灯塔下着\uFFFD",
  ],
  ["UTF-16", Buffer.from("\uFEFF灯塔", "utf16le"), "灯塔"],
  ["UTF-16, the other way round", Buffer.from("\uFEFF灯塔", "utf16le").swap16(), "灯塔"],
  ["GB18030", Buffer.from("b5c6cbfe", "hex"), "灯塔"],
  ["GB18030, traditional", Buffer.from("9ff4cbfed165b5c4c8cbd4dacfc2d3eaa1a3", "hex"), TRADITIONAL],
  ["Big5", Buffer.from("bf4fb6f0b8ccaabaa448a662a455ab42a143", "hex"), TRADITIONAL],
])("a text in %s is read as it is meant", (_, bytes, text) => {
  expect(decodeText(bytes)).toBe(text);
});
