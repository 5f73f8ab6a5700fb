import { expect, test } from "vitest";
import { parseSellingScript } from "./script.ts";
import { parseSellingStoryboard } from "./storyboard.ts";

test("a script as asked for", () => {
  const reply = [
    "好的！",
    "【钩子】还在熬夜？",
    "【卖点】",
    "1. 轻",
    "2. 快",
    "【口播】",
    "0-3s：大家好",
    "3-10s：看这里",
    "【字幕】",
    "- 轻到忘记",
    "【CTA】点击下方",
    "【合规提醒】核对价格",
  ].join("\n");
  expect(parseSellingScript(reply)).toEqual({
    hook: "还在熬夜？",
    points: ["轻", "快"],
    voiceover: "0-3s：大家好\n3-10s：看这里",
    subtitles: ["轻到忘记"],
    cta: "点击下方",
    compliance: "核对价格",
    raw: reply,
  });
});

test.each([
  ["a heading and a blank", "## 钩子 你还在熬夜吗：真的？", { hook: "你还在熬夜吗：真的？" }],
  ["bold brackets", "**【钩子】**\n熬夜？", { hook: "熬夜？" }],
  ["a colon in bold", "**开场钩子：** 熬夜？", { hook: "熬夜？" }],
  ["a longer name", "口播文案：大家好", { voiceover: "大家好" }],
  ["times behind the name", "口播 0-3s：早\n口播 3-6s：晚", { voiceover: "0-3s：早\n3-6s：晚" }],
  ["numbered names", "【卖点】\n卖点1：轻\n卖点2：快", { points: ["轻", "快"] }],
  ["points on one line", "卖点：1. 续航 2.5 小时 2、快", { points: ["续航 2.5 小时", "快"] }],
  ["a number that begins a line", "【字幕】\n- 1.5 秒上手", { subtitles: ["1.5 秒上手"] }],
])("a script with %s", (_, reply, script) => {
  expect(parseSellingScript(reply)).toMatchObject(script);
});

test("a reply without sections is no script", () => {
  expect(parseSellingScript("- 钩子：熬夜？\n1. 卖点：轻")).toBeNull();
});

const SHOT = { index: 3, time: "0-3s", visual: "桌面", voiceover: "看这里" };

test.each([
  [
    "a table",
    "| 镜号 | 时长 | 画面 | 口播 |\n|---|---|---|---|\n| 3 | 0-3s | 桌面 | 看这里 |",
    SHOT,
  ],
  [
    "columns named after the shot, in a fence",
    "```\n| 镜头画面 | 镜头时长 | 镜头 | 口播 |\n|:--|--:|---|---|\n| 桌面 | 0-3s | #3 | 看这里 |\n```",
    SHOT,
  ],
  [
    "half a table, then blocks",
    "| 镜号 | 时长 | 画面 |\n|---|---|---|\n镜头 3：0-3s\n- 画面：桌面\n- VOICE: 看这里\n## 说明\n- 画面：无",
    { ...SHOT, index: 1 },
  ],
])("a storyboard as %s", (_, reply, shot) => {
  expect(parseSellingStoryboard(reply)).toMatchObject([shot]);
});
