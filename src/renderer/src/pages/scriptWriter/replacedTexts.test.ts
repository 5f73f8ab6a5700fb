/*
 * Puts texts into a field through withText, takes them back through wayBackIn, and checks the
 * order in which they are offered.
 */
import { expect, test } from "vitest";
import { type FieldContent, wayBackIn, withText } from "./replacedTexts.ts";

/** A field with a line next to it. */
function fieldWith(text: string, replaced: FieldContent["replaced"] = []) {
  let content: FieldContent = { text, isUntouched: false, replaced };
  // Made anew at each call, since wayBackIn reads the content as it is at that moment.
  const line = () =>
    wayBackIn(content, (edit) => {
      content = edit(content);
    });
  return {
    type: (text: string) => {
      content = { ...content, text, isUntouched: false };
    },
    load: (...texts: string[]) => {
      for (const text of texts) content = withText(content, text, true);
    },
    /** Everything that can be had again, one after the other, until the first comes once more. */
    takeAllBack() {
      const texts: string[] = [];
      // Each text taken back sends the current one to the end, so the offers go round and the loop
      // stops. With nothing kept, it ends after one "".
      while (!texts.includes(line().replaced ?? "")) {
        texts.push(line().replaced ?? "");
        line().onTakeBack();
      }
      return texts;
    },
    line,
  };
}

test("what was typed outlives any number of files, and comes before them", () => {
  const field = fieldWith("typed");
  field.load("file 1", "file 2");
  field.type("file 2, edited");
  field.load("file 3", "file 4", "file 5", "file 6", "file 7");
  // "file 7" comes last because it stood in the field and left it at the first step.
  expect(field.takeAllBack()).toEqual([
    "file 2, edited",
    "typed",
    "file 6",
    "file 5",
    "file 4",
    "file 7",
  ]);
});

test("what earlier versions kept is a person's", () => {
  const field = fieldWith("now", ["newer", "older", "oldest"]);
  field.load("1", "2", "3", "4", "5", "6");
  expect(field.takeAllBack().slice(0, 4)).toEqual(["now", "newer", "older", "oldest"]);
  // The round has ended with "now" in front again, so that is what gets dismissed.
  field.line().onDismiss();
  expect(field.takeAllBack()).not.toContain("now");
});
