import { expect, test } from "vitest";
import { clipLine } from "./text.ts";

test("a text on one line tells where it goes on", () => {
  expect(clipLine(` ${"字".repeat(60)}\n`, 60)).toBe("字".repeat(60));
  expect(clipLine("字".repeat(61), 60)).toBe(`${"字".repeat(60)}…`);
  expect(clipLine("甲\n\t乙丙", 3)).toBe("甲 乙…");
  expect(clipLine("甲🦊乙", 2), "no half of a character").toBe("甲…");
});
