import { expect, test } from "vitest";
import { changeAgain, changeOf } from "./recordChange.ts";

const doc = (id: string, content: string) => ({ id, content, updatedAt: content });
const before = { name: "一", docs: [doc("a", "灯"), doc("b", "钟")], size: [1, 2] };

const typed = { ...before, docs: [doc("b", "钟声"), doc("a", "灯"), doc("new", "雾")] };

test("only what was written is in a change, and it can be made again", () => {
  const change = changeOf(before, typed);
  expect(change).toEqual({
    parts: {
      docs: {
        parts: {
          b: { parts: { content: { now: "钟声", over: "钟" } } },
          new: { now: doc("new", "雾") },
        },
      },
    },
  });
  if (!change) return;
  const { value, beside } = changeAgain(before, JSON.parse(JSON.stringify(change)));
  expect(value).toMatchObject({
    docs: [{ content: "灯" }, { content: "钟声" }, { content: "雾" }],
    size: [1, 2],
  });
  expect(beside).toEqual([]);
  expect(changeOf(before, structuredClone(before))).toBeNull();
});

test("a text that is stored anew since stays, and the typed one is there beside it", () => {
  const change = changeOf(before, typed);
  const stored = { ...before, docs: [doc("b", "另一口钟")] };
  if (!change) throw new Error("nothing changed");
  expect(changeAgain(stored, change)).toMatchObject({
    value: { docs: [{ content: "另一口钟" }, { content: "雾" }] },
    beside: ["钟声"],
  });
  expect(changeAgain(undefined, change).value).toBeUndefined();
  const writtenOn = { ...before, docs: [doc("b", "钟声远了")] };
  expect(changeAgain(writtenOn, change)).toMatchObject({
    value: { docs: [{ content: "钟声远了" }, { content: "雾" }] },
    beside: [],
  });
});
