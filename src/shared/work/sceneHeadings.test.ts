import { expect, test } from "vitest";
import { isScript, sceneHeadings } from "./sceneHeadings.ts";

test.each([
  ["第1场 灯塔 夜", "第一场雪落了。", "第二场：码头"],
  ["1-1 灯塔 夜", "3-5 个人站着。", "1-2 码头 下午", "1-3 老屋", "2-1 海边"],
  ["1-1 灯塔 夜", "3-5 个人站着。", "1-2 码头 下午"],
  ["1-1 客厅（日）", "3-5 个人站着。", "1-2 书房（夜）"],
  ["１－１灯塔夜", "3-5个人站着。", "１－２码头下午", "１－３老屋"],
  ["1. 灯塔 夜", "2、他走了。", "2. 码头·下午"],
  ["**场景1：灯塔**", "跪着。", "### 场景2 码头"],
  ["第 一 幕", "第一幕很短。", "第二幕：码头"],
  ["第1场 灯塔 夜", "1-1 近景", "第2场 码头 日", "第3场"],
  ["INT. HALL - NIGHT", "跪着。", "EXT. STEPS - DAY"],
])("scenes begin at %s, not at %s", (...lines) => {
  const others = lines.map((_, place) => place).filter((place) => place !== 1);
  expect(sceneHeadings(lines)).toEqual(others);
});

test.each([
  ["a story told in sentences", ["1-2 天后，第一场雪落了。", "3-4 个人来了。"]],
  ["a plan of chapters", ["1-3 章：退潮", "4-6 章：潮信", "7-9 章：归航"]],
  ["a plan with 外门 and 内门", ["1-20 章 外门受辱", "21-60 章 内门大比"]],
  ["a list of dates and times", ["2024 年 2 月 28 日", "1. 上午 9 点出发", "2. 下午 3 点回来"]],
  [
    "an outline of episodes",
    ["1. **第1集**：他接单，凌晨，后座没有人。", "2. 第2集：次日，上午，她来了。"],
  ],
])("%s has no scene", (_, lines) => {
  expect(sceneHeadings(lines)).toEqual([]);
});

test.each([
  [true, "第1场 灯塔 夜\n老周：谁？\n第2场 码头 日\n阿渡：我。"],
  [false, "霸总短剧。\n场景：医院、豪宅、公司\n人物：沈砚"],
  [false, "第一幕：退潮\n灯灭了。\n第二幕：潮信\n船来了。\n第三幕：归航\n他走了。"],
  [true, "第一幕 第一场\n老周：谁？\n第二幕 第一场\n阿渡：我。"],
])("is a script: %s, %j", (is, text) => {
  expect(isScript(text)).toBe(is);
});
