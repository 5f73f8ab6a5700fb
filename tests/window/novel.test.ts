/*
 * Starts novels from a title and from a generated plan, changes a premise and takes the change
 * back, checking both the screen and what api.projects returns inside the page. The scripted model
 * gives whatever answer holds, which may be a promise that a test settles later to keep a request
 * open. The works 潮信 and 退潮之前 and the two plans are handed on from test to test, so the order has
 * to stay.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/**
 * Both headings carry the number 1, so the plans can't be told apart by number. Only the second
 * has a 核心爽点, which is expected to be added to the premise of the work made from it.
 */
const PLANS = `### 方案 1 · 长夜灯塔
一句话梗概：守灯人之子在沉船名册里读到父亲的名字
推荐体裁：悬疑
### 方案 1 · 退潮之前
一句话梗概：最后一名乘客不肯下船
核心爽点：每一章都有人上岸还债`;

let app: App;
/** What the model answers next. */
let answer: MockReply | Promise<MockReply>;
const { press, pressGrey, sees, open, type } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ model: { reply: () => answer } });
});
afterAll(() => app?.close());

/**
 * Relies on the list beginning with the work changed last, and then fetches that work in full.
 * Gives undefined while there are no works.
 */
const newestWork = () =>
  app.page.evaluate(async () => {
    const [newest] = await api.projects.list();
    return newest && (await api.projects.get(newest.id));
  });

test("a novel is started from its title", async () => {
  await open("novel");
  await sees("还没有小说作品");
  await press("新建小说");
  await app.page.waitForSelector("[role=dialog] input:focus");
  // Pressed with an empty title first: the dialog has to stay open with the reason, because the
  // next steps type into it.
  await press("创建并进入工坊");
  await sees("请先填写书名");
  await type("书名", " 潮信 ");
  // Out of range, and between the steps of the field's arrows.
  await app.page.locator("::-p-aria(卷数)").fill("99");
  await app.page.locator("::-p-aria(单章字数)").fill("2550");
  await press("创建并进入工坊");
  await sees("《潮信》已创建，正在进入工坊");
  // The title has lost its spaces, 99 volumes have become 50, and 2550 words are kept as typed.
  expect(await newestWork()).toMatchObject({
    title: "潮信",
    target: { volumes: 50, chaptersPerVolume: 20, wordsPerChapter: 2550 },
  });
  await open("novel");
  await sees("共 1 部 · 按更新时间排序");
  // The work begins with 3 chapters, although its target is 50 times 20.
  await sees("3 章 · 0 字");
});

test("conditions become plans, and one of them a book", async () => {
  let reply = (_: MockReply) => {};
  // The function given to a Promise runs at once, so reply is already the real resolver when the
  // button is pressed. The empty function before it only satisfies the type.
  answer = new Promise((resolve) => {
    reply = resolve;
  });
  await open("idea");
  await type("核心冲突", "灯一亮，沉船就会回来");
  await press("生成灵感方案");
  await sees("正在拆解条件");

  // The reply comes while another page is shown.
  await open("home");
  await sees("选择创作方式");
  reply(PLANS);
  await open("idea");
  await sees("已解析 2 个方案");
  expect(await app.page.$eval("main textarea", (field) => field.value)).toBe(
    "灯一亮，沉船就会回来",
  );

  // A failed second run must leave the two plans of the first one in place.
  answer = { status: 402, body: "余额不足" };
  await press("重新生成灵感方案");
  await sees("模型调用失败（HTTP 402）：账户余额不足");
  await sees("已解析 2 个方案");

  // The second card, whose number is that of the first.
  await app.page.locator("::-p-xpath((//main//dl/following-sibling::button)[2])").click();
  await app.page.waitForSelector("[role=dialog]");
  expect(await app.page.$eval("[role=dialog]", (dialog) => dialog.textContent)).toContain(
    "来自方案 1 · 退潮之前",
  );
  await press("新建作品");
  await press("新建并进入工坊");
  await sees("《退潮之前》已创建，正在进入工坊");
  // The premise is the plan's summary and its 核心爽点 joined by a semicolon; the target is what the
  // dialog offers when nothing is changed.
  expect(await newestWork()).toMatchObject({
    kind: "novel",
    title: "退潮之前",
    premise: "最后一名乘客不肯下船；核心爽点：每一章都有人上岸还债",
    target: { volumes: 3, chaptersPerVolume: 20, wordsPerChapter: 2500 },
  });
});

test("a plan takes the place of a work's premise, which can be taken back", async () => {
  await open("idea");
  await sees("已解析 2 个方案");
  await press("应用到作品");
  // The button is grey while no work is chosen, and pressing it has to tell why.
  await pressGrey("写入并进入工坊");
  await sees("请选择要写入的作品");
  const newest = await app.page.evaluate(async () => (await api.projects.list())[0]?.id ?? "");
  // Choosing the work shows its present premise in the dialog, so that what is about to be
  // replaced can be read first.
  await app.page.select("[role=dialog] select", newest);
  expect(await app.page.$eval("[role=dialog] blockquote", (old) => old.textContent)).toMatch(
    /^最后一名乘客/,
  );
  await press("写入并进入工坊");
  await sees("已写入作品设定");
  expect(await newestWork()).toMatchObject({
    title: "退潮之前",
    premise: "守灯人之子在沉船名册里读到父亲的名字",
  });

  // The offer to take the premise back has to outlive the program, not just the page.
  await app.restart();
  await open("idea");
  await sees("《退潮之前》换过设定");
  await press("换回来");
  await sees("已换回原来的设定");
  expect((await newestWork())?.premise).toMatch(/^最后一名乘客/);
});

test("the planning page opens the novel that was open last, and shows what is planned for another", async () => {
  // The title is handed over as an argument, because the function runs inside the page and can't
  // see the variables of the test.
  const idOf = (title: string) =>
    app.page.evaluate(
      async (title) => (await api.projects.list()).find((work) => work.title === title)?.id ?? "",
      title,
    );
  const shownWork = () => app.page.$eval("main select", ({ value }) => value);
  let reply = (_: MockReply) => {};
  answer = new Promise((resolve) => {
    reply = resolve;
  });
  // The outline is asked for 潮信 and held open while the second round moves on to 退潮之前. Its
  // progress and its failure must then still name 潮信, though the page shows the other work.
  for (const title of ["潮信", "退潮之前"]) {
    const id = await idOf(title);
    await open(`workbench/${id}`);
    await sees("创作流水线");
    await open("outlinePlan");
    await expect.poll(shownWork).toBe(id);
    if (title === "潮信") await press("生成全书大纲");
  }
  await sees("《潮信》生成全书大纲");
  reply({ status: 402, body: "余额不足" });
  await sees("《潮信》生成全书大纲失败");
});
