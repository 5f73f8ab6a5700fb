import { expect, test } from "vitest";
import { closeDocInPane, emptyPane, openDocInPane, reconcilePane } from "./docPane.ts";

/** The active tab stands in capitals. */
const pane = (text: string) => ({
  tabs: [...text.toLowerCase()],
  activeId: [...text].find((id) => id !== id.toLowerCase())?.toLowerCase() ?? null,
});

test.each([
  ["aBc", "b", "aC"],
  ["abC", "c", "aB"],
  ["aBc", "a", "Bc"],
  ["A", "a", ""],
])("closing in %s the tab %s leaves %s", (before, id, after) => {
  expect(closeDocInPane(pane(before), id)).toEqual(pane(after));
});

test.each([
  ["abC", "ab", "Ab"],
  ["aBc", "bc", "Bc"],
  ["aB", "", ""],
])("of %s, when only the documents %j are left, stays %s", (before, left, after) => {
  expect(reconcilePane(pane(before), new Set(left))).toEqual(pane(after));
});

test("an edit that changes nothing answers the same pane", () => {
  const open = pane("aB");
  expect(openDocInPane(open, "b")).toBe(open);
  expect(closeDocInPane(open, "x")).toBe(open);
  expect(reconcilePane(open, new Set("ab"))).toBe(open);
  expect(reconcilePane(emptyPane, new Set())).toBe(emptyPane);
  expect(openDocInPane(open, "a")).toEqual(pane("Ab"));
});
