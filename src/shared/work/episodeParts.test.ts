import { expect, test } from "vitest";
import { episodeParts } from "./episodeParts.ts";

const numbersAndTitles = (lines: string[], episodes = 3) =>
  episodeParts(lines.map((line) => `${line}\n沈砚：谁写的？\n`).join(""), episodes).map(
    ({ number, title }) => [number, title],
  );

test.each([
  [["第1集", "第2集"], ""],
  [["第一集 灯塔", "第二集：灯塔"], "灯塔"],
  [["## 第 1 集 · 《灯塔》", "**第2话 灯塔**"], "灯塔"],
  [["【第一集】灯塔", "第一集 完", "第二集里，灯塔灭了。", "【第二集】灯塔"], "灯塔"],
  [["EP01 灯塔", "EP02 灯塔"], "灯塔"],
  [["===== 第1集 灯塔 =====", "—— 第2集 灯塔 ——"], "灯塔"],
  [["----- 第1集 灯塔 -----", "-----第2集：灯塔-----"], "灯塔"],
  [["第１集 灯塔", "第1集 END", "第２集 灯塔", "第2集 未完待续"], "灯塔"],
  [["Episode 1: 灯塔", "episode 2 - 灯塔"], "灯塔"],
  [["第1集", "-".repeat(60), "第2集"], ""],
  [["第1集（约2分钟）", "第2集 共3场"], ""],
  [["第1集 1-1", "第2集 2-1 灯塔 夜"], ""],
  [["第1集 灯塔（约2分钟）", "第2集【灯塔】"], "灯塔"],
  // Copied out of a chat's list, or with a mark at what is new.
  [["第1集：灯塔", "🆕 **第2集：灯塔**"], "灯塔"],
  [["1. 第1集：灯塔", "2. **第2集：灯塔**"], "灯塔"],
  [["• 第1集 灯塔", "- 第2集 灯塔"], "灯塔"],
  [["1、第1集：灯塔", "2.第2集：灯塔"], "灯塔"],
  [["### 🎬 第1集：灯塔", "### 🎬 第2集：灯塔"], "灯塔"],
  [["第1集：", "第2集："], ""],
  [["第1集 不一样", "第2集 不一样"], "不一样"],
  [["第1集 初心 不变", "第2集 初心 不变"], "初心 不变"],
  [["第1集 灯塔", "第2集，我没看。", "第2集，真没看。", "第2集 灯塔", "第2集，好看吗。"], "灯塔"],
  [["第1集 灯亮，人来", "第2集 灯亮，人来"], "灯亮，人来"],
  // A list of the contents stands above the script.
  [["1. 第1集：名册", "2. 第2集：名册", "第1集 灯塔", "第2集 灯塔"], "灯塔"],
])("%j are two episodes", (lines, title) => {
  expect(numbersAndTitles(lines)).toEqual([
    [1, title],
    [2, title],
  ]);
});

test.each([
  ["repeat", ["第1集", "第2集", "第2集"]],
  ["leave one out", ["第1集", "第3集"]],
  ["stand within a line", ["老周：第1集", "老周：第2集"]],
  ["begin beyond the next new episode", ["第5集", "第6集"]],
  ["are only one", ["第1集"]],
])("headings that %s divide nothing", (_, lines) => {
  expect(numbersAndTitles(lines)).toEqual([]);
});

test.each([
  "第1集 灯塔\n第2集 码头\n第3集 潮信\n\n灯塔 其一\n沈砚：谁？",
  "修改后的第1集：他回来了。\n第2集：保持不变\n第3集：保持不变",
])("a list of episodes is no script of them: %#", (list) => {
  expect(episodeParts(list, 3)).toEqual([]);
});

const TOLD = ["第1集：他回到岛上。", "第2集：名册不见了。", "第3集：灯灭了。"];

test.each([
  ["a line an episode", ["第一季", ...TOLD, "第二季", ...TOLD]],
  [
    "of which one is only recalled",
    ["第1集 归岛\n第2集 码头\n第二季\n第1集 重返\n一\n第2集 名册\n二"],
  ],
])("two seasons stay together: %s", (_, lines) => {
  expect(episodeParts(lines.join("\n"), 3)).toEqual([]);
});

test("episodes beyond the hundredth are counted on", () => {
  const lines = ["第九十九集", "第一百集", "第一百零一集", "第一百零二集"];
  expect(numbersAndTitles(lines, 98).map(([number]) => number)).toEqual([99, 100, 101, 102]);
});

test.each([
  ["an outline of lines", TOLD],
  [
    "headings with a chat's marks",
    ["灯塔", "码头", "潮信"].map((title, at) => `🎬 第${at + 1}集\n${title}`),
  ],
])("a list of the contents may stand above %s", (_, episodes) => {
  const script = ["目录", "第1集 归岛", "第2集 码头", "第3集 潮信", ...episodes].join("\n");
  const ends = episodeParts(script, 3).map(({ text }) => text.split("\n").at(-1));
  expect(ends).toEqual(episodes.map((episode) => episode.split("\n").at(-1)));
});

test.each(["第1集 归岛（略）", "第1集 归岛", "第1集 归岛\n……"])(
  "what stands above %s goes on to the next",
  (first) => {
    const script = `沈砚：守灯人\n${first}\n第2集 码头\n老周：走。`;
    const texts = episodeParts(script, 2).map(({ text }) => text);
    expect(texts).toEqual(["", "沈砚：守灯人\n第2集 码头\n老周：走。"]);
  },
);

test.each([
  "与之前一致。",
  "剧情、钩子均不变",
  "（不需要修改）",
  "同原版",
  "沿用原有大纲，略",
  "（与您提供的原文相同，此处省略）",
  "（不变）\n其余各集保持不变。",
  "（不变）\n（其余内容不变）",
  "（不变）\n以上就是修改后的分集大纲。",
])("%s leaves an episode as it was", (said) => {
  const [first] = episodeParts(`第1集 归岛\n${said}\n第2集 码头\n他走了。`, 2);
  expect(first).toMatchObject({ title: "归岛", text: "", isUnchanged: true });
});

test("an episode that is said to stay as it was is left, also behind its title", () => {
  const lines = [
    "**第1集：归岛（上）** —— 保持不变",
    "第2集 码头。同前。",
    "第3集 潮信：他走了，灯灭了。",
    "第4集-第12集：保持不变",
    "\n**主要修改说明：**\n- 第3集的钩子更强",
  ];
  const parts = episodeParts(lines.join("\n"), 3);
  expect(parts.map(({ title, isUnchanged }) => [title, isUnchanged])).toEqual([
    ["归岛（上）", true],
    ["码头", true],
    ["", false],
    ["", true],
  ]);
});
