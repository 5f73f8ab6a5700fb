import { expect, test } from "vitest";
import { shownText } from "./scriptTexts.ts";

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
