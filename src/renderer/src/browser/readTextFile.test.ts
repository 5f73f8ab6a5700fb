import { expect, test } from "vitest";
import { readTextFile } from "./readTextFile.ts";

test.each([
  ["UTF-8", Buffer.from("灯塔", "utf8")],
  ["UTF-8 with its mark", Buffer.from("\uFEFF灯塔", "utf8")],
  ["UTF-16", Buffer.from("\uFEFF灯塔", "utf16le")],
  ["UTF-16, the other way round", Buffer.from("\uFEFF灯塔", "utf16le").swap16()],
  ["GB18030", Buffer.from([0xb5, 0xc6, 0xcb, 0xfe])],
])("a text in %s is read", async (_, bytes) => {
  expect(await readTextFile(new Blob([bytes]))).toBe("灯塔");
});

test("a broken character doesn't make a text one of another encoding", async () => {
  const bytes = Buffer.from("灯塔下着雨").subarray(0, -1);
  expect(await readTextFile(new Blob([bytes]))).toBe("灯塔下着\uFFFD");
});
