import { expect, test } from "vitest";
import { isEngineKey } from "./engineKeys.ts";

const key = (name: string, modifiers: object = {}) => ({
  key: name,
  code: "",
  ctrlKey: false,
  metaKey: false,
  shiftKey: false,
  altKey: false,
  ...modifiers,
});

test("closing a tab ends no program, closing the window does", () => {
  expect(isEngineKey(key("w", { ctrlKey: true }), false)).toBe(true);
  expect(isEngineKey(key("F4", { ctrlKey: true }), false)).toBe(true);
  expect(isEngineKey(key("F4", { altKey: true }), false)).toBe(false);
  expect(isEngineKey(key("w", { metaKey: true }), true)).toBe(false);
});
