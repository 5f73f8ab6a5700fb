/*
 * Follows the draft through series of edits and checks when the palette opens, stays dismissed or
 * opens again, then what each key does.
 */
import { expect, test } from "vitest";
import { type Draft, EMPTY_DRAFT, edited, keyAction, withoutPalette, withSkill } from "./draft.ts";

/**
 * Each text is the whole content of the field after an edit, not the characters added.
 */
const typed = (draft: Draft, ...texts: string[]) => texts.reduce(edited, draft);

test("the palette follows a text that begins with a slash, until it is closed by hand", () => {
  const open = typed(EMPTY_DRAFT, "/", "/续", "/续写");
  expect(open).toEqual({ text: "/续写", palette: "open" });

  const dismissed = typed(withoutPalette(open), "/续写 第二章");
  expect(dismissed).toEqual({ text: "/续写 第二章", palette: "dismissed" });
  expect(typed(withSkill("/分镜"), "/分镜 第一场").palette).toBe("dismissed");

  // Emptying the field ends the dismissal, so the next slash opens the palette again.
  expect(typed(dismissed, "", "/").palette).toBe("open");
  expect(typed(EMPTY_DRAFT, "/续写\n第二章").palette).toBe("closed");
  // Here the slash is put before a text that was already there.
  expect(typed(EMPTY_DRAFT, "雨停了", "/雨停了", "/续写 雨停了").palette).toBe("dismissed");
});

test("Escape on a text without a slash keeps the next palette", () => {
  expect(typed(withoutPalette(typed(EMPTY_DRAFT, "你好")), "/").palette).toBe("open");
});

test.each([
  ["Escape, composing", { key: "Escape", isComposing: true }, true, "closePalette"],
  ["Enter, composing", { isComposing: true }, false, "type"],
  ["Shift+Enter", { shiftKey: true }, true, "type"],
  ["a letter", { key: "a" }, false, "type"],
  ["Enter under the open palette", {}, true, "ignore"],
  ["Enter", {}, false, "send"],
])("%s", (_, pressed, isPaletteOpen, action) => {
  // Each row names only what differs from a plain Enter, so an empty object is Enter itself.
  const key = { key: "Enter", shiftKey: false, isComposing: false, ...pressed };
  expect(keyAction(key, isPaletteOpen)).toBe(action);
});
