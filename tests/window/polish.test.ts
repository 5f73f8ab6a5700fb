/*
 * Follows a text through the polishing page: into a chapter, back out, and into another work, with
 * further tests of stopping, pasting and length. The scripted model picks its reply by the prompt
 * and by isOutOfMoney, which the first test switches on and the third one off again. The second
 * test puts in the text that the first one left on the page, so the order matters.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/**
 * 17 characters, and the polished text has 10. That makes the -7 expected below, and 7 of 17 is
 * 41%.
 */
const WRITTEN = "雨停了。他没有回头，他没有回头看。";
const POLISHED = "雨停了。他没有回头。";
const CUT_OFF = "模型的回复还没写完就中断了，结尾不完整。";

let app: App;
let isOutOfMoney = false;
const { press, sees, open, shown } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({
    model: {
      // The order decides: without money every request fails, whatever it asks. A prompt with 停电
      // gets a reply that begins and stays open. Polishing, or writing on from a break, gets a
      // text that is cut off. Anything else, such as the outline, gets undefined and so no reply
      // of this test's own.
      reply({ messages }) {
        if (isOutOfMoney) return { status: 402, body: "余额不足" };
        const prompt = String(messages.at(-1)?.content);
        if (prompt.includes("停电")) return { begun: "## 方案一：借灯的人", goesSilent: true };
        return /【原文开始】|接着往下写/.test(prompt) ? { cutOff: POLISHED } : undefined;
      },
    },
  });
});
afterAll(() => app?.close());

const shownTexts = () => app.page.$$eval("main textarea", (all) => all.map(({ value }) => value));

test("a novel is planned, and a polished text goes into a chapter and out again", async () => {
  const projectId = await app.page.evaluate(async () => {
    const target = { volumes: 2, chaptersPerVolume: 20, wordsPerChapter: 2500 };
    const init = { kind: "novel", title: "长夜灯塔", premise: "守灯人之子", target } as const;
    return (await api.projects.create(init)).id;
  });
  // Asks the program again at every call, so it shows what is stored at that moment and not what
  // the page displays.
  const firstChapter = () =>
    app.page.evaluate(async (id) => {
      const project = await api.projects.get(id);
      return project?.volumes[0]?.chapters[0];
    }, projectId);

  await open("outlinePlan");
  await press("生成全书大纲");
  await sees("已生成 2 卷大纲并写回作品。");
  // The plan fits itself around a synopsis written by hand.
  await press("点击添加梗概…");
  // The keyboard types into whatever has the focus, so the field must have it first.
  await app.page.waitForSelector("main textarea:focus");
  await app.page.keyboard.type("他在名册里读到父亲的名字");
  await press("生成逐章提纲");
  await sees("梗概已保存");
  // The volume is to have 20 chapters and has 3: 1 with its own synopsis, 2 to be filled in, and
  // 17 new ones.
  await sees("自己写了梗概的 1 章原样留下，其余 2 章会写上提纲，另外新增 17 章。");
  await press("开始规划");
  await sees("苏尘在祠堂受辱时觉醒血脉。");

  const chapter = await firstChapter();
  expect(chapter).toMatchObject({ title: "第1章", synopsis: "他在名册里读到父亲的名字" });
  // The chapter gets the very text that is polished next, and the replacement below is confirmed
  // without a chapter being chosen by hand.
  await app.page.evaluate(
    (id, chapterId, content) => api.projects.updateChapter(id, chapterId, { content }),
    projectId,
    chapter?.id ?? "",
    WRITTEN,
  );

  await open("polish");
  await app.page.locator("main textarea").fill(WRITTEN);
  await press("开始润色");
  // The page is left right after the start, so the run has to go on, or its result be kept,
  // without it.
  await open("home");
  await open("polish");
  await expect.poll(shownTexts).toEqual([WRITTEN, POLISHED]);
  await sees("10 字 · -7（减少 41%）");
  await sees(CUT_OFF);

  // A second run that fails leaves the first one's text, with what was typed into it.
  await app.page.locator("main textarea[aria-label=润色结果]").click();
  await app.page.keyboard.type("雾散了。");
  isOutOfMoney = true;
  await press("重新润色");
  await sees("余额不足");
  // The result is read from the page, because the click decides where in the text the typed words
  // land.
  const [, result = ""] = await shownTexts();
  expect(result).toContain("雾散了。");

  await press("替换回作品章节");
  const dialog = await app.page.waitForSelector("[role=dialog]");
  // The warning must still be there at the moment of replacing, although a later run has failed
  // since.
  expect(await dialog?.evaluate(({ textContent }) => textContent)).toContain(CUT_OFF);
  await press("确认替换");
  await sees("已替换回章节正文");
  // 10 polished characters and the 4 typed ones make 14.
  expect(await firstChapter()).toMatchObject({
    content: result,
    wordCount: 14,
    status: "idea",
  });
  await press("换回来");
  await sees("已换回原来的正文");
  // Taking the chapter's text back must not lose the other one, which moves to the kept texts.
  expect(await firstChapter()).toMatchObject({ content: WRITTEN, keptTexts: [{ text: result }] });
});

test("another work brings its own chapters before anything can be put there", async () => {
  // Three works for three cases: earlier holds the chapter with the polished text's source,
  // written has text in every chapter of its first volume, and chosen is new and slow to load.
  const [earlier, written, chosen] = await app.page.evaluate(async () => {
    const [brief] = await api.projects.list();
    const init = { kind: "novel", title: "潮信", premise: "", target: {} } as const;
    const written = await api.projects.create(init);
    for (const chapter of written.volumes[0]?.chapters ?? []) {
      await api.projects.updateChapter(written.id, chapter.id, { content: "潮水退了。" });
    }
    const { id } = await api.projects.create(init);
    const projects: { get: typeof api.projects.get } = api.projects;
    const { get } = projects;
    // Only the chosen work waits for the event; requests for other works go straight through. This
    // holds open the moment in which a work is selected but its chapters haven't come.
    projects.get = async (asked) => {
      if (asked === id) await new Promise((answer) => addEventListener("answer", answer));
      return get(asked);
    };
    // The plain function is put back with the same event that lets the waiting request go on.
    addEventListener("answer", () => {
      projects.get = get;
    });
    return [brief?.id ?? "", written.id, id] as const;
  });
  const firstText = (projectId: string) =>
    app.page.evaluate(async (id) => {
      const project = await api.projects.get(id);
      return project?.volumes[0]?.chapters[0]?.content;
    }, projectId);
  const canPut = () =>
    app.page.$eval(
      "[role=dialog] footer button:last-child",
      (button) => !button.matches("[aria-disabled]"),
    );

  await open("home");
  await sees("选择创作方式");
  await open("polish");
  await press("替换回作品章节");
  await app.page.select("[role=dialog] select", earlier);
  await expect.poll(canPut).toBe(true);
  // None of its chapters is the text's own, nor empty: the creator says which one gives way.
  await app.page.select("[role=dialog] select", written);
  await sees("选择章节…");
  expect(await canPut()).toBe(false);
  await app.page.select("[role=dialog] select", chosen);
  // While the chapters are on their way, those of the work selected before must not count as the
  // target.
  expect(await canPut()).toBe(false);
  await app.page.evaluate(() => dispatchEvent(new Event("answer")));
  await press("确认替换");
  await expect.poll(() => firstText(chosen)).toMatch(/^雨停了/);
  // The work selected first must have kept its text, which shows that the replacement went to the
  // last choice alone.
  expect(await firstText(earlier)).toBe(WRITTEN);
});

test("a reply is stopped where it was asked for, and its beginning stays", async () => {
  // The first test left this switched on, and it would turn the request below into a payment
  // error.
  isOutOfMoney = false;
  await open("idea");
  await sees("还没有生成方案");
  await app.page.locator("main input").fill("停电的灯塔");
  await press("生成灵感方案");
  await sees("借灯的人");
  // The reply would not end by itself, so the stop is what brings the notice, and the beginning
  // must stay beside it.
  await press("停止");
  await sees(CUT_OFF);
  await sees("借灯的人");
  await press("重新生成灵感方案");
  await sees("正在构思…");
});

test("lines that an office program ended softly stay lines", async () => {
  await open("polish");
  await app.page.waitForSelector("main textarea");
  // The paste is made inside the page with a vertical tab and a line separator, U+2028. Both have
  // to become ordinary line breaks. The field is selected first so that nothing of its old text
  // remains.
  await app.page.$eval("main textarea", (field) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", "你来了。\v我来了。\u2028雨停了。");
    field.select();
    field.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
  });
  expect((await shownTexts())[0]).toBe("你来了。\n我来了。\n雨停了。");
});

test("whoever pastes more than one run should take is told before it is paid for", async () => {
  const advice = "建议一次处理 500~4000 字";
  await app.page.$eval("main textarea", (field) => field.select());
  // The limit is inclusive: 4000 characters bring no advice, and one more does. sendCharacter puts
  // the text in at once instead of key by key.
  await app.page.keyboard.sendCharacter("雨".repeat(4000));
  await sees("4,000 字");
  expect(await shown()).not.toContain(advice);
  await app.page.keyboard.sendCharacter("停");
  await sees(advice);
});
