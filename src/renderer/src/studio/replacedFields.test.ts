import { expect, test } from "vitest";
import { type Filled, fill, textIn, wayBackTo } from "./replacedFields.ts";

const LAMP = { name: "lamp", intro: "", points: ["light"] };

/** A form with a line next to it. */
function formWith(replaced: Filled<typeof LAMP>["replaced"]) {
  let form: Filled<typeof LAMP> = { fields: LAMP, replaced, textOf: textIn };
  return {
    fields: () => form.fields,
    fill: (next: Partial<typeof LAMP>) => {
      form = fill(form, next);
    },
    type: (fields: Partial<typeof LAMP>) => {
      form = { ...form, fields: { ...form.fields, ...fields } };
    },
    line: () =>
      wayBackTo(form, (next) => {
        form = next;
      }),
  };
}

test("what one action wrote over comes back as one, and all else stays", () => {
  const form = formWith(null);
  form.fill({ name: "torch", points: ["dark"] });
  form.fill({ points: ["fire"] });
  form.type({ intro: "typed since" });
  form.line().onTakeBack();
  form.line().onTakeBack();
  expect(form.fields()).toEqual({ ...LAMP, intro: "typed since" });
  expect(form.line().replaced).toBe("fire");
  form.line().onDismiss();
  expect(form.line().replaced).toBe("torch；dark");
});

test.each([
  ["one action's fields", { intro: "typed" }, "typed"],
  ["none", {}, "torch"],
])("an earlier version kept %s", (_, replaced, next) => {
  const form = formWith(replaced);
  form.fill({ name: "torch" });
  form.line().onTakeBack();
  expect(form.line().replaced).toBe(next);
});
