import { expect, test } from "vitest";
import { sceneHeadings } from "./sceneHeadings.ts";

test.each([
  ["第1场 灯塔 夜", "第一场雪落了。", "第二场：码头"],
  ["1-1 灯塔 夜", "3-5 个人站着。", "1-2 码头 下午", "1-3 老屋", "2-1 海边"],
  ["1-1 灯塔 夜", "3-5 个人站着。", "1-2 码头 下午"],
  ["1. 灯塔 夜", "2、他走了。", "2. 码头·下午"],
  ["**场景1：灯塔**", "跪着。", "### 场景2 码头"],
  ["INT. HALL - NIGHT", "跪着。", "EXT. STEPS - DAY"],
])("scenes begin at %s, not at %s", (...lines) => {
  const others = lines.map((_, place) => place).filter((place) => place !== 1);
  expect(sceneHeadings(lines)).toEqual(others);
});

test("a story told in sentences has no scene", () => {
  expect(sceneHeadings(["1-2 天后，第一场雪落了。", "3-4 个人来了。"])).toEqual([]);
});
