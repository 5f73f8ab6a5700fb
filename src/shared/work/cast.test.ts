import { expect, test } from "vitest";
import type { CharacterCard } from "../types/project.ts";
import { castOf } from "./cast.ts";

const card = (id: string, ...aliases: string[]) =>
  ({ id, name: id, aliases }) as unknown as CharacterCard;
const CARDS = [card("老周海"), card("林晚", "晚晚"), card("周海"), card("周海生"), card("苏")];

test.each([
  ["林晚", "林晚"],
  ["晚晚", "林晚"],
  ["周海", "周海"],
  ["周海生（青年）", "周海生"],
  ["老周", "老周海"],
  ["少年林晚", "林晚"],
  ["林晚（红衣）", "林晚"],
  ["林晚画外音", "林晚"],
  ["林晚小姐", "林晚"],
  ["林晚秋", undefined],
  ["林晚秋（红衣）", undefined],
  ["苏林晚秋", undefined],
  ["路人", undefined],
])("%s is %s", (name, id) => {
  expect(castOf(CARDS, [name])).toEqual(
    id ? { characterIds: [id] } : { characterIds: [], uncast: [name] },
  );
});
