import { expect, test } from "vitest";
import { clipLine, withPlainBreaks } from "./text.ts";

test("a text on one line tells where it goes on", () => {
  expect(clipLine(` ${"字".repeat(60)}\n`, 60)).toBe("字".repeat(60));
  expect(clipLine("字".repeat(61), 60)).toBe(`${"字".repeat(60)}…`);
  expect(clipLine("甲\n\t乙丙", 3)).toBe("甲 乙…");
  expect(clipLine("甲🦊乙", 2), "no half of a character").toBe("甲…");
});

test("soft line breaks and those of other systems are line breaks", () => {
  expect(withPlainBreaks("一\r\n二\v三\u2028四\u2029五\r六")).toBe("一\n二\n三\n四\n五\n六");
});
