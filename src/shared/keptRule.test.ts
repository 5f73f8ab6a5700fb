import { expect, test } from "vitest";
import { drop, type KeptRule, leave, offer, takeBack } from "./keptRule.ts";

interface Text {
  text: string;
  action?: string;
}

/** A model's texts begin with "M". */
const RULE: KeptRule<Text> = {
  isOwn: ({ text }) => !text.startsWith("M"),
  isWaiting: ({ text }) => text.endsWith("?"),
  actionOf: ({ action }) => action,
  isSame: (a, b) => a.text === b.text,
};
const texts = (kept: readonly Text[]) => kept.map(({ text }) => text).join(" ");
/** Each replaced by the next, as one after the other stood in one place. */
const after = (...names: string[]) =>
  names.reduce<readonly Text[]>((kept, text) => leave(RULE, kept, [{ text }]), []);

test.each([
  ["a person's come first, the newest first", ["P1", "M1", "P2", "M2"], "P2 P1 M2 M1"],
  ["a person's last five stay", ["P1", "P2", "P3", "P4", "P5", "P6"], "P6 P5 P4 P3 P2"],
  ["a model's never push them out", ["P1", "M1", "M2", "M3", "M4", "M5", "M6"], "P1 M6 M5 M4 M3"],
  [
    "the newest of a model's stays",
    ["P1", "P2", "P3", "P4", "P5", "M1", "M2"],
    "P5 P4 P3 P2 P1 M2",
  ],
  ["what waits comes before all", ["P1", "M1?", "P2"], "M1? P2 P1"],
  [
    "and leaves room for the newest of a model's",
    ["P1", "P2", "P3", "P4", "P5", "M1?", "M2"],
    "M1? P5 P4 P3 P2 P1 M2",
  ],
  ["one text is kept once", ["P1", "P2", "P1"], "P1 P2"],
])("%s", (_, names, kept) => {
  expect(texts(after(...names))).toBe(kept);
});

test("a person's come first from the next time on, where an older version had them behind", () => {
  const kept = ["M2", "P1", "M1"].map((text) => ({ text }));
  expect(texts(leave(RULE, kept, [{ text: "M3" }]))).toBe("P1 M3 M2 M1");
});

test("what gives way to a text that comes back is offered last, so each can be had again", () => {
  let kept = after("P1", "P2", "M1");
  let standing = "M2";
  const seen = Array.from({ length: 4 }, () => {
    const [next] = offer(RULE, kept);
    if (!next) throw new Error("nothing is offered");
    kept = takeBack(RULE, kept, next, [{ text: standing }]);
    standing = next.text;
    return standing;
  });
  expect(seen).toEqual(["P2", "P1", "M1", "M2"]);
});

test("what one action replaced counts as one, and goes or comes back together", () => {
  const cards = Array.from({ length: 24 }, (_, card) => ({ text: `P${card}`, action: "night" }));
  const kept = leave(RULE, after("A", "B", "C", "D", "E"), cards);
  expect(texts(kept)).toBe(`${texts(cards)} E D C B`);
  expect(offer(RULE, kept)).toEqual(cards);
  expect(texts(offer(RULE, kept, ({ action }) => action === "night"))).toBe("E");
  expect(texts(drop(RULE, kept, kept[7] as Text))).toBe("E D C B");
  const displaced = cards.map(({ text }) => ({ text: `M${text}`, action: "back" }));
  expect(texts(takeBack(RULE, kept, kept[7] as Text, displaced))).toBe(
    `E D C B ${texts(displaced)}`,
  );
});
