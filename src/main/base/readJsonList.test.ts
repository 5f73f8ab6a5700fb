/*
 * Writes a text to a file and checks that `readJsonList` returns the whole list or null.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { newDataRoot } from "../testing/testCore.ts";
import { toJson } from "./files.ts";
import { readJsonList } from "./readJsonList.ts";

test("a long list is read in pieces; what is none, or broken, isn't read at all", async () => {
  const path = join(newDataRoot(), "list.json");
  const read = (text: string) => {
    writeFileSync(path, text);
    return readJsonList(path);
  };
  // Each entry takes over 60,000 bytes, so 40 need several pieces of 512 KiB. The content imitates
  // the text between entries, but JSON escapes its line breaks, so no cut falls there.
  const long = Array.from({ length: 40 }, (_, n) => ({
    id: `${n}`,
    messages: [{ content: "}\n  },\n  {“夜”".repeat(3000) }, {}],
  }));
  expect(await read(toJson(long))).toEqual(long);
  expect(await read(JSON.stringify(long))).toEqual(long);
  expect(await read("[]")).toEqual([]);
  expect(await read("{}")).toBeNull();
  // Only the last piece is broken, yet the entries already parsed are dropped too.
  expect(await read(toJson(long).slice(0, -9))).toBeNull();
  expect(await readJsonList(`${path}.none`)).toBeNull();
});
