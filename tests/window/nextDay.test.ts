/*
 * Drives the application through its window with a scripted model and checks what is still shown
 * after a restart. A test sets the shared answer before the press that makes the program ask for
 * it, and handsOn supplies the pressing and looking. One app and its data serve the whole run, so
 * order counts: the third test looks for the product and storyboard that the first one left
 * behind.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const PLANS = "### 方案 1 · 《名册》\n一句话梗概：守灯人读到父亲的名字\n核心爽点：以弱胜强";
const REPORT = "总分：68\n【修正稿】\n老周：第七行。\n【修正稿结束】";
const POLISHED = "雨停了。他没有回头。";
/**
 * 油锅别泡了 stands only in the spoken part, since the hook says 油锅还泡着, so seeing it proves that the
 * reply was read to its last section.
 */
const SCRIPT = "【钩子】油锅还泡着？\n【卖点】\n1. 一杯水洗净\n【口播】\n0-3s：油锅别泡了";
const BOARD = `| 镜号 | 时长 | 画面 | 口播 | 字幕 | 商品锁定说明 |
|---|---|---|---|---|---|
| 1 | 0-3s | 油锅特写 | 别泡了 | 别泡了 | 蓝色瓶身 |`;

const POINTS = "卖点（至少 1 条，最多 12 条）";

let app: App;
/**
 * Read when a request arrives, not when the app is launched, so it has to be set before the press
 * that sends one.
 */
let answer: MockReply;
/**
 * Takes a function because app is still unassigned here and gets its value only in beforeAll.
 */
const { press, sees, open, type, shown } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ model: { reply: () => answer } });
});
// app stays undefined when the launch fails, and the question mark keeps that failure from being
// followed by a second one.
afterAll(() => app?.close());

const board = () => app.page.$eval("main table", (table) => table.textContent);

async function describeProduct(name: string): Promise<void> {
  await open("product");
  await type("产品名", name);
  await press("带入带货");
}

test("what the model wrote is there again the next day, with what it was about", async () => {
  await open("idea");
  await app.page.locator("main input").fill("停电的灯塔");
  answer = PLANS;
  await press("生成灵感方案");
  await sees("共 1 个方向");

  await open("polish");
  await app.page.locator("main textarea").fill("雨停了。他没有回头，他没有回头看。");
  answer = POLISHED;
  await press("开始润色");
  await sees("已润色");

  await open("scriptWriter");
  await press("剧本诊断");
  await app.page.locator('::-p-aria([name="待诊断文本"][role="textbox"])').click();
  await app.page.keyboard.type("沈砚：谁写的？");
  answer = REPORT;
  await press("开始诊断");
  await sees("老周：第七行。");

  await describeProduct("去油喷雾");
  await type(POINTS, "一杯水洗净");
  await app.page.keyboard.press("Enter");
  answer = SCRIPT;
  await press("AI 生成种草脚本");
  await sees("油锅别泡了");
  answer = BOARD;
  await press("生成分镜表");
  await sees("油锅特写");
  await press("生成视频");
  await expect.poll(board).toContain("待回填");

  // From here on the test asks the model for nothing, so whatever it sees must have been kept
  // across the restart.
  await app.restart();
  await open("idea");
  await sees("共 1 个方向");
  await open("polish");
  // Compares the whole list: first the text that was put in, then the result, and no further
  // field.
  await expect
    .poll(() => app.page.$$eval("main textarea", (all) => all.map(({ value }) => value)))
    .toEqual(["雨停了。他没有回头，他没有回头看。", POLISHED]);
  await open("scriptWriter");
  await press("剧本诊断");
  await sees("老周：第七行。");
  await open("selling");
  await sees("油锅特写");
  await expect.poll(board).toContain("待回填");
});

test("a reply that the program's end broke off is there as far as it came", async () => {
  // The reply begins and then stays open without ending, so the restart is certain to fall into
  // the middle of it. The changed picture tells this table from the one of the first test.
  answer = { begun: BOARD.replace("油锅特写", "倒一杯水"), goesSilent: true };
  // Pressed on the page where the first test ended, which is why no page is opened first.
  await press("去宣传片");
  await press("AI 生成方案");
  await sees("倒一杯水");
  await app.restart();
  await open("promoVideo");
  await sees("程序关闭时，回复还没写完。");
  await sees("倒一杯水");
  answer = "## 方案一：灯下\n- 一句话创意：一盏台灯";
  await press("重试");
  await sees("共 1 个方向");
});

test("another product begins at the first step, with nothing of the one before", async () => {
  await describeProduct("便携磨刀器");
  await sees("换下的「去油喷雾；一杯水洗净」");
  await sees("从产品档案带入，或在这里单独写。");
  await type(POINTS, "三秒开刃");
  await app.page.keyboard.press("Enter");
  answer = SCRIPT;
  await press("AI 生成种草脚本");
  await sees("油锅别泡了");
  // The same table again, so its only shot has the same number as the first product's shot, and
  // only the product tells the two apart.
  answer = BOARD;
  await press("生成分镜表");
  await sees("油锅特写");
  // The first product's task was made for a shot of the same number.
  expect(await board()).not.toContain("待回填");
  await open("product");
  await sees("去油喷雾 · 分镜表");
});

test("half a chapter is marked until the creator takes it as it is", async () => {
  const id = await app.page.evaluate(async () => {
    const init = { kind: "novel", title: "长夜灯塔", premise: "", target: {} } as const;
    const { id, volumes } = await api.projects.create(init);
    const chapterId = volumes[0]?.chapters[0]?.id ?? "";
    await api.projects.updateChapter(id, chapterId, { synopsis: "第二声钟响" });
    location.hash = `#/workbench/${id}/${chapterId}`;
    return id;
  });
  // Ten times 8 characters and 7 more make 87, ending in the middle of a sentence.
  answer = { cutOff: `${"守灯人数着钟声。".repeat(10)}他推开门，看见` };
  await press("本章正文");
  await sees("这一章还没有写完");
  await app.restart();
  await open(`workbench/${id}`);
  // Gives null when no element has the label, so one function serves for waiting until the mark
  // appears and until it is gone.
  const mark = () => app.page.$("[aria-label=未写完]");
  await expect.poll(mark).not.toBeNull();
  await press("第1章");
  await press("本章正文");
  await sees("本章正文 · 不完整");
  await press("就写到这里");
  await expect.poll(mark).toBeNull();
  expect(await shown()).not.toMatch(/这一章还没有写完|不完整/);
});
