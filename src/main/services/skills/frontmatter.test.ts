import { expect, test } from "vitest";
import { parseFrontmatter } from "./frontmatter.ts";

test.each([
  [
    "plain pairs",
    "---\nname: ui-new\ndescription: UI 设计：基础\n---\n正文",
    { name: "ui-new", description: "UI 设计：基础" },
  ],
  ["Windows line ends", "---\r\nname: a\r\n---\r\n", { name: "a" }],
  [
    "quotes that don't match, one with a blank behind it",
    "---\na: '甲\"\nb: '乙' \n---",
    { a: "甲", b: "乙'" },
  ],
  ["nesting", "---\nmetadata:\n  author: x\n  - y\n---", { metadata: "", author: "x" }],
  [
    "texts in the lines below",
    "---\na: >-\n  甲\n\n  乙：丙\nb: |\n  丁\n  name: 戊\nname: 诗\n---",
    { a: "甲 乙：丙", b: "丁\nname: 戊", name: "诗" },
  ],
  [
    "an indented key below its namesake",
    "---\nname: 诗\nauthor:\n  name: 某人\n---",
    { name: "诗", author: "" },
  ],
  ["a second line that begins with ---", "---\n---\na: 1\n----", { a: "1" }],
  ["the last of two equal keys", "---\na: 1\na: 2\n---", { a: "2" }],
  ["something before the block", "\n---\na: 1\n---", {}],
  ["no end", "---\na: 1\n", {}],
])("the front matter is read: %s", (_, text, expected) => {
  expect(parseFrontmatter(text)).toEqual(expected);
});
