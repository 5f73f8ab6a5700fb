/*
 * Checks that each copy button puts its own text on the clipboard. The test first prepares a work,
 * a style and a product profile, then has the scripted model write four texts. After that it walks
 * a table of places, presses what has to be opened in each, and clicks the copy buttons one by
 * one, matching them with the expected texts by position.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const PLAN = "## 方案一：灯下\n- 一句话创意：一盏台灯等一个人写完";
const FILM = "### 镜头 1 ｜ 0-3s\n- 画面：台灯亮起\n### 镜头 2 ｜ 3-6s\n- 画面：背包合上";
const SCRIPT = "【钩子】油锅还泡着？\n【卖点】\n1. 一杯水洗净\n【口播】\n0-3s：别泡了";
const CLIP = "| 镜号 | 时长 | 画面 | 口播 |\n|---|---|---|---|\n| 1 | 0-3s | 油锅特写 | 别泡了 |";

const WORK = {
  id: "work",
  kind: "short_drama",
  characters: [{ id: "a", name: "沈砚", role: "protagonist", appearance: "青衫" }],
  worldbook: [{ id: "b", key: "纸灯", content: "照亡者回家" }],
  styleBible: { globalStyle: "冷", cameraLanguage: "远", artDirection: "水墨" },
  volumes: [
    {
      id: "v",
      chapters: [{ id: "c", scenes: [{ id: "s", location: "渡口", synopsis: "灯灭了" }] }],
    },
  ],
};

let app: App;
/**
 * Handed out one per request, so the order has to be that of the four generating presses in the
 * test.
 */
const answers = [PLAN, FILM, SCRIPT, CLIP];
const { press, sees, open, pasted } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ model: { reply: () => answers.shift() } });
});
afterAll(() => app?.close());

test("a copy button brings the text that it stands beside", async () => {
  const { page } = app;
  // Written straight into the data folder, so its id and texts are known beforehand.
  writeFileSync(join(app.dataRoot, "projects/work.json"), JSON.stringify(WORK));
  await page.evaluate(async () => {
    const style = { id: "ink", name: "水墨", description: "淡", prompt: "ink, wash" };
    const rest = { kind: "style-bible", genre: "", updatedAt: "", source: "local" } as const;
    await api.styles.saveLocal({ ...style, ...rest });
    const profile = { name: "砚台灯", sellingPoints: ["不伤眼"] };
    localStorage.setItem("iw.productProfile", JSON.stringify(profile));
  });
  await open("promoVideo");
  await press("AI 生成方案");
  await press("生成完整分镜脚本");
  await sees("共 2 个镜头");
  await open("selling");
  await press("AI 生成种草脚本");
  await press("生成分镜表");
  await sees("油锅特写");

  const sheet = /^character design sheet.+青衫/;
  // The order of texts is the order of buttons on the page. For product it is the reverse of the
  // order in which the texts were made.
  const COPIES: [place: string, opens: string[], button: string, texts: (string | RegExp)[]][] = [
    [
      "workbench/work",
      ["资产中心"],
      "复制提示词",
      [
        sheet,
        /^scene establishing shot, 渡口, 灯灭了/,
        /^worldbuilding concept art, 纸灯, 照亡者回家/,
        "visual style bible, 冷",
        "cinematography language, 远",
        "art direction, 水墨, color script",
      ],
    ],
    ["workbench/work", ["资产中心", "生成三视图（占位）"], "复制提示词", [sheet]],
    ["comic", ["STEP 2", "风格"], "复制提示词", ["ink, wash"]],
    ["promoVideo", [], "复制提示词", [/^画面：台灯亮起/, /^画面：背包合上/]],
    ["selling", [], "提示词", [/^画面：油锅特写/]],
    ["product", [], "复制", [CLIP, SCRIPT, FILM, PLAN]],
    ["product", ["查看"], "复制全文", [CLIP]],
  ];
  for (const [place, opens, name, texts] of COPIES) {
    // Neighbouring entries can name the same place, as both for product do; going home between
    // them leaves what the former one opened.
    await open("home");
    await open(place);
    for (const button of opens) await press(button);
    // An open dialog covers the page, whose own buttons of that name must not be counted.
    const over = (await page.$("[role=dialog]")) ? "[role=dialog]" : "main";
    const selector = `${over} ::-p-aria([name="${name}"][role="button"])`;
    await page.waitForSelector(selector);
    const buttons = await page.$$(selector);
    // Catches a button too many as well as one too few, before positions are relied on.
    expect(buttons, place).toHaveLength(texts.length);
    for (const [at, text] of texts.entries()) {
      await buttons[at]?.click();
      // A string has to occur somewhere in the clipboard's text, while the patterns also fix how
      // it begins.
      await expect.poll(pasted, { message: `${place} ${at}` }).toMatch(text);
    }
    await page.keyboard.press("Escape");
  }
});
