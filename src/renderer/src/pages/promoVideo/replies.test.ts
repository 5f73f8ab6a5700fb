import { expect, test } from "vitest";
import { parsePromoPlans } from "./plans.ts";
import { parseStoryboard } from "./storyboard.ts";

const plan = (heading: string) => `${heading}\n- 一句话创意：一支笔\n- 开场钩子：0.5 秒黑场`;

test.each([
  ["as asked for", "## 方案一：科技感", "科技感"],
  ["in bold", "**方案一：科技感**", "科技感"],
  ["in bold behind the marks", "## **方案一：科技感**", "科技感"],
  ["numbered", "### 1. 科技感", "科技感"],
  ["without a name", "## 方案一", "方案 1"],
  ["in English", "Direction 1 - 科技感", "科技感"],
])("a direction's heading %s", (_, heading, title) => {
  const plans = parsePromoPlans(`好的！\n${plan(heading)}\r\n${plan("## 方案二：治愈")}`);
  expect(plans).toMatchObject([
    { index: 1, title, idea: "一支笔", hook: "0.5 秒黑场" },
    { index: 2, title: "治愈" },
  ]);
});

test("values run on over lines until a heading; a reply without headings is one direction", () => {
  const reply = "1. **分镜段落**：\n- 0-3s 黑场\n\n2.5 秒后亮灯\n## 2.5 倍速\n- 配乐：鼓";
  expect(parsePromoPlans(reply)).toMatchObject([
    { title: "1. **分镜段落**：", segments: "0-3s 黑场\n2.5 秒后亮灯", music: "" },
  ]);
  expect(parsePromoPlans("## 方案一：科技\n说明")).toEqual([]);
});

test("shots are read from their blocks and numbered without a gap", () => {
  const reply = [
    "### 镜头 1 ｜ 0.5-2s",
    "- 画面：书桌",
    "#### 近景",
    "- **文案**：写下去",
    "### 镜头 2",
    "待补",
    "**镜头3：3-6s**",
    "- 时间：3-7s",
    "- 音效：雨声",
  ].join("\n");
  expect(parseStoryboard(reply)).toMatchObject([
    { index: 1, time: "0.5-2s", visual: "书桌\n近景", copy: "写下去" },
    { index: 2, time: "3-7s", sound: "雨声" },
  ]);
  expect(parseStoryboard("- 画面：书桌")).toEqual([]);
});
