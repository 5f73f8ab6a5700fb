import { expect, test } from "vitest";
import { parseOutlineEpisodes } from "./outlineEpisodes.ts";
import { composeFreeOutlinePrompt } from "./outlinePrompt.ts";

const CONDITIONS = { premise: "守灯人之子", genre: "", audience: " " };

test.each([
  [0, Number.NaN, "集数：12 集\n单集时长：约 2 分钟"],
  [-3, 0.2, "集数：1 集\n单集时长：约 0.5 分钟"],
  [12.5, 1.5, "集数：13 集\n单集时长：约 1.5 分钟"],
  [500, 45, "集数：100 集\n单集时长：约 30 分钟"],
])("%d episodes of %d minutes are asked for as %j", (episodes, minutesPerEpisode, expected) => {
  const prompt = composeFreeOutlinePrompt({ ...CONDITIONS, episodes, minutesPerEpisode });
  expect(prompt).toContain(`题材：（未指定，按设定判断）\n${expected}`);
});

test.each([
  ["## 第 1 集 · 重生", 1, "重生"],
  ["### 第十二话：《反击》", 12, "反击"],
  ["## **第二十一集** 归来", 21, "归来"],
  ["# ep.03 初遇", 3, "初遇"],
  ["## 4. 摊牌", 4, "摊牌"],
  ["### 🎬【第5集】《归岛》（上）", 5, "《归岛》（上）"],
  ["## 第 6 集 | <归岛>", 6, "归岛"],
  ["## 第 6 集 —— 归岛", 6, "归岛"],
  ["**第 7 集 · 归岛**", 7, "归岛"],
  ["#### 第一百零八集 归岛", 108, "归岛"],
  ["## 第十十集", 1, "第 1 集"],
  ["1. **第 2 集：归岛**", 2, "归岛"],
  ["| 集数 | 梗概 | 钩子 |\n|---|---|---|\n| 第三集《归岛》 | 他上岛 | 灯灭 |", 3, "归岛"],
  ["| 集 | 标题 | 梗概 | 钩子 |\n|---|---|---|---|\n| 4 | 归岛 | 他上岛 | 灯灭 |", 4, "归岛"],
])("%j heads an episode", (line, index, title) => {
  expect(parseOutlineEpisodes(line)).toMatchObject([{ index, title }]);
});

test("neither sections nor sales points are episodes", () => {
  const outline = "## 一、看点\n1. **开局即高能**\n## 二、大纲\n**第 1 集：归岛**\n钩子：灯灭";
  expect(parseOutlineEpisodes(outline)).toMatchObject([{ index: 1, title: "归岛", hook: "灯灭" }]);
});

test.each([
  "**节拍**：\n1. 压迫：上岛\n2. 钩子：灯灭\n\n**情绪曲线**\n压\n\n**钩子**：灯下有人",
  "节拍：\n1. 钩子：灯灭\n2. 压迫：上岛\n钩子：灯下有人",
  "- 节拍：\n- ① 压迫：上岛\n- ② 钩子：灯灭\n- 钩子：灯下有人",
  "节拍：\n\n① 压迫：上岛\n\n② 钩子：灯灭\n\n钩子：灯下有人",
  "【节拍】\n① 压迫：上岛\n② 钩子：灯灭\n【钩子】灯下有人",
  "### 1. 节拍\n① 压迫：上岛\n② 钩子：灯灭\n### 2. 情绪曲线\n压\n### 3. 钩子\n灯下有人",
])("an episode keeps its parts beside others: %j", (parts) => {
  const people = "## 人物\n### 1. 许念\n渔女";
  const beats = expect.arrayContaining(["压迫：上岛", "钩子：灯灭"]);
  for (const heading of ["## 第 1 集", "**第 1 集**"]) {
    expect(parseOutlineEpisodes(`${people}\n${heading}\n${parts}`)).toMatchObject([
      { title: "第 1 集", beats, hook: "灯下有人" },
    ]);
  }
});

test("a beat may be set off as a label is", () => {
  const parts = "节拍：\n【压迫】上岛\n**【钩子】** 灯灭\n钩子：灯下有人";
  const [episode] = parseOutlineEpisodes(`## 第 1 集\n${parts}`);
  expect(episode).toMatchObject({ beats: ["【压迫】上岛", "【钩子】 灯灭"], hook: "灯下有人" });
});

test("an overview counts no episode twice", () => {
  const overview = "## 分集一览\n### 第 1 集 · 归岛\n### 第 2 集 · 名册";
  const episodes = "## 第 1 集 · 归岛\n梗概：他上了岛。\n## 第 2 集 · 名册\n梗概：少了一页。";
  const cutOff = `${overview}\n### 第 3 集 · 对峙\n${episodes}`;
  for (const outline of [`${overview}\n${episodes}`, `${episodes}\n${overview}`, cutOff]) {
    expect(parseOutlineEpisodes(outline)).toMatchObject([
      { index: 1, summary: "他上了岛。" },
      { index: 2, summary: "少了一页。" },
    ]);
  }
});

test.each(["第1集：重生", "## 一、故事梗概", "##### 第1集", "## 4 摊牌", "## 人物表", ""])(
  "%j heads none",
  (line) => expect(parseOutlineEpisodes(line)).toEqual([]),
);

test("an outline is read by its labels and put in order", () => {
  const outline = [
    "梗概：在第一集之前",
    "## 第 2 集 · 名册",
    "- **梗概**：第七行有他父亲的名字",
    "摘要：晚来的一句",
    "## 🎵 节拍：压迫 → 转折；爆点",
    "钩子：",
    "集尾钩子（信息差）：灯灭了",
    "## 第 2 集 · 名册（备选）",
    "节拍：① 反转",
    "## 第 1 集",
    "**梗概：**",
    "他上了岛。",
    "",
    "这一行不属于梗概",
    "**Beat**",
    "1. 登岛",
    "2. 点灯",
    "## 创作说明",
    "钩子：轮换使用",
  ].join("\r\n");
  expect(parseOutlineEpisodes(outline)).toEqual([
    { index: 1, title: "第 1 集", summary: "他上了岛。", beats: ["登岛", "点灯"], hook: "" },
    {
      index: 2,
      title: "名册",
      summary: "第七行有他父亲的名字",
      beats: ["压迫", "转折", "爆点"],
      hook: "灯灭了",
    },
    { index: 2, title: "名册（备选）", summary: "", beats: ["① 反转"], hook: "" },
  ]);
});
