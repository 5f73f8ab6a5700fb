import { expect, test } from "vitest";
import type { CanvasOp } from "../../../shared/types/canvas.ts";
import { isRepeated } from "./repeats.ts";

const card = (fields: object) =>
  ({ op: "create_node", type: "text", title: "空镜", ...fields }) as CanvasOp;
const update = (fields: object) => ({ op: "update_node", nodeId: "a", ...fields }) as CanvasOp;

test.each<[string, CanvasOp, CanvasOp, boolean]>([
  ["a card in other words", card({ x: 1, y: 2, content: "雨" }), card({ x: 1, y: 2 }), true],
  ["a card at another place", card({ x: 1, y: 2, content: "雨" }), card({ content: "雨" }), true],
  ["a namesake", card({ x: 1, y: 2, content: "雨" }), card({ x: 9, y: 2, content: "夜" }), false],
  ["an empty card beside the other", card({ x: 1, y: 2 }), card({ x: 9, y: 2 }), false],
  ["a text written once more", update({ content: "雨" }), update({ content: "夜雨" }), true],
  ["the same card's title", update({ content: "雨" }), update({ title: "雨" }), false],
  [
    "a fold after a note",
    update({ patch: { data: { note: "记" } } }),
    update({ patch: { collapsed: true } }),
    false,
  ],
])("%s", (_, earlier, op, isRepeat) => {
  expect(isRepeated(op, [earlier])).toBe(isRepeat);
});
