import { expect, test } from "vitest";
import { exportName } from "./fileName.ts";

test.each([
  ['雨/夜:\\*?"<>|\n', ".md", "雨_夜_________.md"],
  ["", "-分集大纲.md", "-分集大纲.md"],
  ["con", ".md", "_con.md"],
  ["Aux.二稿", ".txt", "_Aux.二稿.txt"],
  ["con", "-创作画布.png", "con-创作画布.png"],
  ["长".repeat(78), ".md", `${"长".repeat(78)}.md`],
  ["长".repeat(90), "-创作画布.json", `${"长".repeat(73)}-创作画布.json`],
  [`${"长".repeat(78)}😀`, ".md", `${"长".repeat(78)}.md`],
])("the title %j with %j is saved as %j", (title, ending, name) => {
  expect(exportName(title, ending)).toBe(name);
});
