import { expect, test } from "vitest";
import { type FieldState, shownText, withText } from "./scriptTexts.ts";

test.each([
  ["an untouched field follows the stored text", undefined, "新", { text: "新" }],
  ["so does one whose text is stored", { text: "旧\n", stored: "旧" }, "新", { text: "新" }],
  ["its own save leaves the text as typed", { text: "旧\n", stored: "旧" }, "旧", { text: "旧\n" }],
  [
    "typed text stays",
    { text: "旧，改过", stored: "旧" },
    "旧",
    { text: "旧，改过", isTyped: true },
  ],
  [
    "also over a text stored elsewhere meanwhile, and says so",
    { text: "旧，改过", stored: "旧" },
    "新",
    { text: "旧，改过", isTyped: true, isBehind: true },
  ],
  ["unless it is the same", { text: "新", stored: "旧" }, "新", { text: "新" }],
])("%s", (_, field, stored, shown) => {
  expect(shownText(field, stored)).toEqual({ isTyped: false, isBehind: false, ...shown });
});

test("a text that others take the place of is offered, however many a model makes", () => {
  const typed = (held: FieldState, text: string): FieldState => ({
    ...held,
    text,
    isReworked: false,
  });
  let held: FieldState = { text: "一", stored: "", replaced: [], isReworked: false };
  held = withText(held, "档");
  held = typed(held, "二三四五");
  for (const text of ["2三四五", "23四五", "234五", "2345"]) {
    held = withText(held, text, { isMade: true });
  }
  expect(held.replaced).toEqual(["二三四五", "一"]);
  held = withText(held, "二三四五", { comesBack: true });
  expect(held.replaced).toEqual(["一", "2345"]);
  // The same passage once more changes nothing, and takes nothing away.
  held = withText(held, "二三四五", { isMade: true });
  held = withText(held, "档", { isMade: true });
  expect(held.replaced).toEqual(["二三四五", "一", "2345"]);
});
