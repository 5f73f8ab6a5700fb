import { expect, test } from "vitest";
import {
  exactText,
  flag,
  id,
  list,
  named,
  names,
  number,
  oneOf,
  optional,
  orNull,
  readAs,
  record,
  type Shape,
  text,
  textOrNumber,
  time,
} from "./shape.ts";

const person = record({ id: id(), name: text("某人"), age: optional(number()) });
const SOUND = { id: "a", name: "阿澜", extra: [1] };

/** What stands there; what becomes of it; whether something of it was lost or bent. */
type Case = [shape: Shape<unknown>, stored: unknown, read: unknown, isMended: boolean];

const CASES: Record<string, Case[]> = {
  text: [
    [text("空"), null, "空", false],
    [text(), 1984, "1984", false],
    [text(), ["一", null, { text: "二" }], "一\n二", true],
    [text("空"), { odd: 1 }, "空", true],
    [exactText("/home"), 5, "/home", true],
    [time(), undefined, "then", false],
  ],
  number: [
    [number(0.7), "0.7", 0.7, false],
    [number(3), "三", 3, true],
    [number(3, { from: -10, to: 10 }), 1e300, 3, true],
    [textOrNumber(), [1], "", true],
  ],
  choice: [
    [flag(true), "false", true, true],
    [oneOf(["dark", "light"], "dark"), "blue", "dark", true],
    [orNull(text()), { odd: 1 }, null, true],
    [orNull(text()), undefined, null, false],
  ],
  list: [
    [list(text()), "一", ["一"], true],
    [list(text()), { length: 1 }, [], true],
    [list(person), [null, SOUND, "x"], [SOUND], true],
    [list(person), { first: SOUND }, [SOUND], true],
    [list(person), [SOUND, {}], [SOUND, { id: "2", name: "某人" }], false],
    [names(text()), "老王，小王", ["老王", "小王"], true],
    [named(text()), { a: "1", b: { odd: 1 } }, { a: "1" }, true],
  ],
  record: [
    [person, { name: null, age: "x", extra: 1 }, { id: "1", name: "某人", extra: 1 }, true],
    [
      list(record({ id: id(), parts: list(person) })),
      [{ id: "a", parts: [] }, { parts: [SOUND, { name: "x" }] }],
      [
        { id: "a", parts: [] },
        { id: "2", parts: [SOUND, { id: "2-2", name: "x" }] },
      ],
      false,
    ],
  ],
};

test.each(Object.entries(CASES))("odd values where a %s belongs", (_, cases) => {
  for (const [shape, stored, value, isMended] of cases) {
    const read = readAs(record({ field: shape }), { field: stored }, "then");
    expect(read, JSON.stringify(stored)).toEqual({ value: { field: value }, isMended });
  }
});

test("a sound record stays the same object, with all that nobody knows of it", () => {
  const whole = { people: [SOUND], extra: { deep: null } };
  expect(readAs(record({ people: list(person) }), whole)?.value).toBe(whole);

  const half = { people: [SOUND, null], others: [SOUND] };
  const shape = record({ people: list(person), others: list(person) });
  const read = readAs(shape, half)?.value;
  expect(read?.others).toBe(half.others);
  expect(read?.people[0]).toBe(SOUND);
  expect(half.people).toHaveLength(2);
});

test.each([null, 5, "text", [{}]])("nothing can be made of %j where a record belongs", (value) => {
  expect(readAs(person, value)).toBeNull();
});
