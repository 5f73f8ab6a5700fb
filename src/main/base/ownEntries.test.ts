/*
 * Checks a merge of two lists by id, at the top, within entries and inside a record.
 */
import { expect, test } from "vitest";
import { withOwnEntries } from "./ownEntries.ts";

const said = (...ids: string[]) => ids.map((id) => ({ id }));
const chat = (id: string, messages: { id: string }[], title = "") => ({ id, title, messages });

test("entries made here join those of the other program, also within its entries", () => {
  const before = [chat("a", said("1")), chat("gone", [])];
  // "gone" was known before and theirs lacks it, so it stays removed; "new" was never known, so it
  // joins, in front as here.
  const ours = [chat("new", said("5")), chat("a", said("1", "2"), "ours"), chat("gone", [])];
  const theirs = [chat("a", said("1", "3"), "theirs"), chat("other", [])];
  expect(withOwnEntries(theirs, before, ours)).toEqual([
    chat("new", said("5")),
    chat("a", said("1", "3", "2"), "theirs"),
    chat("other", []),
  ]);
  // `toBe` because a merge that adds nothing hands back the same object.
  expect(withOwnEntries(theirs, before, before)).toBe(theirs);
  expect(withOwnEntries(theirs, before, [chat("a", said("1", "3"), "ours")])).toBe(theirs);
  const file = { local: theirs, feed: "x" };
  expect(withOwnEntries(file, { local: [] }, { local: said("b"), feed: "y" })).toEqual({
    local: [...theirs, ...said("b")],
    feed: "x",
  });
});
