import { expect, test } from "vitest";
import { scriptOfScenes, splitScript } from "./scriptParts.ts";

test.each([
  ["numbers in words", "第一场 祠堂·夜\n第一场雪落了。\n第二场：石阶\n场景：石阶"],
  ["episode and number", "1-1 祠堂 夜 内\n3-5 个人站着。\n1-2 石阶 日 外\n"],
  ["places and times", "1. 祠堂 夜 内\n2、他走了。\n2. 石阶·日\n"],
  ["marks", "**场景1：祠堂**\n跪着。\n### 场景2 石阶\n"],
  ["English headings", "INT. HALL - NIGHT\n跪着。\nEXT. STEPS - DAY\n"],
])("scenes headed by %s", (_, script) => {
  const parts = splitScript(`剧名：潮信\n${script}`, 100);
  expect(parts.map(({ text, isScene }) => [text.slice(0, 2), isScene])).toEqual([
    ["剧名", true],
    [expect.not.stringMatching(/^[他跪3]/), true],
  ]);
  expect(parts.map(({ text }) => text).join("")).toBe(`剧名：潮信\n${script}`.trim());
});

test("a text without scenes is split between paragraphs, a long paragraph between sentences", () => {
  const texts = (script: string) => splitScript(script, 10).map(({ text }) => text);
  expect(texts("雨停了。\n他走了。\n灯还亮着。")).toEqual(["雨停了。\n他走了。\n", "灯还亮着。"]);
  expect(texts("雨一直下到天亮。他走了。")).toEqual(["雨一直下到天亮。", "他走了。"]);
  expect(texts("一二三四五六七八九十一二")).toEqual(["一二三四五六七八九十", "一二"]);
});

test("scenes that a long script doesn't head get what stands about there", () => {
  const lines = Array.from({ length: 40 }, (_, place) => `第${place + 10}句${"话".repeat(200)}`);
  const near = scriptOfScenes(lines.join("\n"), 20, 8, 12).split("\n");
  expect(near).toEqual(expect.arrayContaining(lines.slice(16, 24)));
  expect(near.length).toBeLessThan(20);
});
