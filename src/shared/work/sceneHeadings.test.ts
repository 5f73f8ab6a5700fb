import { expect, test } from "vitest";
import { sceneHeadings } from "./sceneHeadings.ts";

test.each([
  ["第1场 灯塔 夜", "第一场雪落了。", "第二场：码头"],
  ["1-1 灯塔 夜", "3-5 个人站着。", "1-2 码头 下午", "1-3 老屋", "2-1 海边"],
  ["1-1 灯塔 夜", "3-5 个人站着。", "1-2 码头 下午"],
  ["１－１灯塔夜", "3-5个人站着。", "１－２码头下午", "１－３老屋"],
  ["1. 灯塔 夜", "2、他走了。", "2. 码头·下午"],
  ["**场景1：灯塔**", "跪着。", "### 场景2 码头"],
  ["INT. HALL - NIGHT", "跪着。", "EXT. STEPS - DAY"],
])("scenes begin at %s, not at %s", (...lines) => {
  const others = lines.map((_, place) => place).filter((place) => place !== 1);
  expect(sceneHeadings(lines)).toEqual(others);
});

test.each([
  ["a story told in sentences", ["1-2 天后，第一场雪落了。", "3-4 个人来了。"]],
  ["a plan of chapters", ["1-3 章：退潮", "4-6 章：潮信", "7-9 章：归航"]],
])("%s has no scene", (_, lines) => {
  expect(sceneHeadings(lines)).toEqual([]);
});
