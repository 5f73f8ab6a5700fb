/*
 * Plays a creator who chats in the real window while a scripted model answers. `reply` picks its
 * answer by the text of the last message and records that in `asked`, so a test chooses the
 * model's behaviour by what it says. `say` types and sends, `newSession` starts afresh, and `sees`
 * polls the main area, because replies come in pieces. Sessions made early are looked for again by
 * later tests, even after a restart, so the tests rely on running in order.
 */
import { mkdirSync, readFileSync, rmdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Dialog } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { temporaryFor } from "../../src/main/base/files.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const COMPOSER = "textarea[aria-label=创作指令]";

const PICTURE = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

let app: App;
/** What the model was asked last. */
let asked = "";
let isKeyWrong = true;
/**
 * Does nothing until the model is asked 不急; from then on it ends that reply with the text it is
 * given.
 */
let answer = (_: string) => {};
/**
 * Takes a function because `app` is still unset here and gets its value in beforeAll.
 */
const { press, pressAround, goTo } = handsOn(() => app.page);

beforeAll(async () => {
  app = await launchApp({
    model: {
      // Three pieces to a reply.
      chunkDelayMs: 400,
      reply: ({ messages }) => {
        asked = messages.at(-1)?.content ?? "";
        // Fails just while the key counts as wrong, so the same message can succeed when it is
        // sent again.
        if (asked === "出错" && isKeyWrong) return { status: 401, body: "密钥无效" };
        if (asked === "不急") return new Promise((resolve) => (answer = resolve));
        if (asked === "画一张") return `![灯塔](${PICTURE})`;
        // Gives the reply a beginning but no end, so there is something to keep when the test
        // stops it.
        if (asked === "先开个头") return { begun: "灯塔亮着。", goesSilent: true };
        // The long form repeats a paragraph 100 times, to overflow the conversation's box and make
        // it scroll.
        return `答：${asked === "写长些" ? "雨夜。\n\n".repeat(100) : asked}。完`;
      },
    },
  });
  await goTo("对话");
});
afterAll(() => app?.close());

const openSession = (title: string) => app.page.locator(`section ::-p-text(${title})`).click();
const textOf = (selector: string) => () =>
  app.page.$eval(selector, (element) => element.textContent);
const sees = (text: string) => expect.poll(textOf("main"), { timeout: 10_000 }).toContain(text);
const composed = () => app.page.$eval(COMPOSER, (box) => (box as HTMLTextAreaElement).value);
const addressed = () => app.page.url().split("/").at(-1);

async function newSession(): Promise<void> {
  const before = addressed();
  await pressAround("新建会话");
  // The address ends with the session's id, so a changed ending shows that the new session is
  // selected. Typing before that could reach the old one.
  await expect.poll(addressed).not.toBe(before);
  await app.page.waitForSelector(`${COMPOSER}:focus`);
}

async function type(text: string): Promise<void> {
  // While a reply comes in, be it elsewhere, nothing can be sent.
  await app.page.waitForSelector("main ::-p-text(Enter 发送)");
  await app.page.focus(COMPOSER);
  await app.page.keyboard.type(text);
}

async function say(text: string): Promise<void> {
  await type(text);
  await app.page.keyboard.press("Enter");
}

test("the first message begins a session, and stays in its field while there is none", async () => {
  const count = () => app.page.evaluate(async () => (await api.sessions.list()).length);
  await app.page.evaluate(() => {
    const { create } = api.sessions;
    const failOnce = async () => {
      // Puts the true function back before throwing, so the first attempt fails and the next goes
      // through.
      Object.assign(api.sessions, { create });
      throw new Error("磁盘已满");
    };
    Object.assign(api.sessions, { create: failOnce });
  });
  await app.page.waitForSelector(`${COMPOSER}:focus`);
  await say("涨潮了");
  await app.page.waitForSelector("::-p-text(会话没有建好)");
  expect([await composed(), await count()]).toEqual(["涨潮了", 0]);
  // Iterates over two characters, which gives two Enters, neither waited for. The count of 1 below
  // shows that a hasty second press makes no second session.
  for (const _ of "两下") void app.page.keyboard.press("Enter");
  await sees("答：涨潮了。完");
  expect([await composed(), await count()]).toEqual(["", 1]);
  await app.page.waitForSelector("main ::-p-text(Enter 发送)");
});

test("Enter belongs to the input method while it composes", async () => {
  await newSession();
  const input = await app.page.createCDPSession();
  // The selection sits at 5, the length of yu'ye, which puts the caret behind the text being
  // composed.
  const composition = { text: "yu'ye", selectionStart: 5, selectionEnd: 5 };
  const enter = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 13 };
  await input.send("Input.imeSetComposition", composition);
  await input.send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...enter });
  await input.send("Input.dispatchKeyEvent", { type: "keyUp", ...enter });
  expect(await composed()).toBe("yu'ye");
  // Commits the composition: the characters replace the typed letters, and the next Enter is an
  // ordinary one that sends.
  await input.send("Input.insertText", { text: "雨夜" });
  expect(await composed()).toBe("雨夜");
  await app.page.keyboard.press("Enter");
  await sees("答：雨夜。完");
});

test("a slash opens the skills and lets one type on", async () => {
  await type("/续写 第二章");
  expect(await composed()).toBe("/续写 第二章");
  await app.page.keyboard.press("Enter");
  await sees("没有匹配的技能");
  // Leaves the skill list, so that the Enter further down sends the text instead of going to the
  // list.
  await app.page.keyboard.press("Escape");
  await app.page.keyboard.type("，短些");
  await goTo("任务记录");
  await goTo("对话");
  // The unsent text has outlasted a visit to another page.
  await expect.poll(composed).toBe("/续写 第二章，短些");
  await app.page.focus(COMPOSER);
  await app.page.keyboard.press("Enter");
  await sees("「/续写」要在作品里使用。");
});

test("two sessions are answered at once, and whoever comes back finds all of the text", async () => {
  await newSession();
  await say("灯塔");
  await sees("答：");
  const other = await app.page.evaluate(async () => {
    const session = await api.sessions.create({ title: "另一个会话" });
    // Not awaited, so this reply is under way while the first session's is still coming in, and
    // the test can leave the page meanwhile.
    void api.sessions.chat({ sessionId: session.id, content: "潮声" });
    return session.id;
  });
  await goTo("任务记录");
  await goTo("对话");
  await sees("答：灯塔。完");
  await openSession("另一个会话");
  await sees("答：潮声。完");
  expect(addressed()).toBe(other);
  await expect.poll(textOf("header")).toContain("另一个会话");
  await say("还能发送");
  await sees("答：还能发送。完");
});

test("the address follows the selection, and a session it wrongly names is forgotten", async () => {
  const selected = addressed();
  await app.page.evaluate(() => {
    // No session has this id, so the address has to return to the one selected before.
    location.hash = "#/chat/gone";
  });
  await expect.poll(addressed).toBe(selected);
  await openSession("雨夜");
  await expect.poll(addressed).not.toBe(selected);
  await sees("答：雨夜。完");
});

test("the conversation follows the newest text while the reader is at its end", async () => {
  const below = () =>
    app.page.$eval("article", (article) => {
      const box = article.parentElement?.parentElement as HTMLElement;
      // What is left to scroll: with 2000 of content, a box of 600 and a position of 1400 it is 0,
      // the very end. The checks allow just under 2, as positions can be fractions.
      return box.scrollHeight - box.clientHeight - box.scrollTop;
    });
  await newSession();
  await say("写长些");
  await sees("答：");
  await expect.poll(below).toBeLessThan(2);
  // The wheel acts on what lies under the pointer, so the pointer has to be over the conversation
  // first.
  await app.page.mouse.move(800, 400);
  await app.page.mouse.wheel({ deltaY: -300 });
  await expect.poll(below).toBeGreaterThan(200);
  await sees("。完");
  // The reply went on growing after the reader scrolled up, and must not have pulled them back
  // down. Sending a message of their own does.
  expect(await below()).toBeGreaterThan(200);
  await say("好");
  await expect.poll(below).toBeLessThan(2);
});

test("a model's failure stands in the conversation, where the message can be sent again", async () => {
  await newSession();
  await say("出错");
  await sees("模型调用失败（HTTP 401）：请检查 API Key");
  // Said for those who can't see it.
  const said = textOf("[role=status]:last-child > :last-child");
  await expect.poll(said).toContain("没有得到回复：模型调用失败");
  isKeyWrong = false;
  await press("重试");
  await sees("答：出错。完");
  await expect.poll(said).toBe("有了新回复");
});

test("a reply that never ends is stopped, and what has come of it stays", async () => {
  await newSession();
  await say("先开个头");
  await sees("灯塔亮着。");
  await press("停止");
  await sees("已停止生成。");
  await app.page.waitForSelector("textarea[aria-label=创作指令]:focus");
  await say("继续");
  await sees("答：继续。完");
  expect(await textOf("main")()).toContain("灯塔亮着。");
});

test("the task records follow a reply", async () => {
  await newSession();
  await say("不急");
  await goTo("任务记录");
  await sees("进行中");
  // Until the model has been asked, `answer` is the function of no effect, and calling it would
  // leave the reply open for good.
  await expect.poll(() => asked).toBe("不急");
  answer("写好了。");
  await expect.poll(textOf("main")).not.toContain("进行中");
  await goTo("对话");
});

test("a picture in a reply shows by itself", async () => {
  await newSession();
  await say("画一张");
  const picture = await app.page.waitForSelector("main img[alt=灯塔]");
  // An image that hasn't loaded has a natural width of 0, so 1 proves that the picture was really
  // drawn from the reply.
  await expect.poll(() => picture?.evaluate((img) => img.naturalWidth)).toBe(1);
});

test("a command's run shows in the chat that it was given in, and in no other", async () => {
  await newSession();
  const id = await app.page.evaluate(async () => {
    const init = { kind: "novel", title: "守灯人", premise: "", target: {} } as const;
    const { id: projectId } = await api.projects.create(init);
    const session = await api.sessions.create({ title: "写作", projectId });
    await api.sessions.chat({ sessionId: session.id, content: "/写章 第一章" });
    return session.id;
  });
  await say("旁的");
  await sees("答：旁的。完");
  // The command was given in the other session. Waiting for this session's own reply first gives a
  // misplaced failure time to appear.
  expect(await textOf("main")()).not.toContain("失败");
  await goTo("任务记录");
  await app.page.locator("main ::-p-text(写作)").click();
  // Text content joins neighbouring elements without spaces, hence the state, the progress and the
  // reason in one run.
  await sees("失败100%该章节缺少梗概与情节拍");
  expect(addressed()).toBe(id);
  await type("/写章 第一章");
  await app.page.keyboard.press("Escape");
  await app.page.keyboard.press("Enter");
  await expect.poll(textOf("[role=status]:last-child")).toContain("对话任务失败");
});

test("an attachment is read along", async () => {
  await newSession();
  const file = join(app.dataRoot, "大纲.md");
  writeFileSync(file, "# 守灯人");
  const picker = await app.page.$("input[type=file]");
  // Hands the path straight to the input, so no file dialog of the system opens. The cast is for
  // the type, which doesn't offer `uploadFile` on a plain element.
  await (
    picker as NonNullable<typeof picker> & { uploadFile(path: string): Promise<void> }
  ).uploadFile(file);
  await sees("大纲.md");
  await say("请看");
  // The file's text follows the message after a blank line, under a heading with its name.
  await expect.poll(() => asked).toBe("请看\n\n【附件：大纲.md】\n# 守灯人");
  expect(await app.page.$("[aria-label^=移除附件]")).toBeNull();
});

test("a session can be deleted while it answers", async () => {
  await newSession();
  await say("不要了");
  await sees("答：");
  const deleted = addressed();
  // The delete button lies in the element right after the selected entry, so the selector can't
  // hit another session's button.
  await app.page.locator("[aria-current] + div [aria-label=删除会话]").click();
  await press("删除会话");
  await sees("守灯人");
  expect(addressed()).not.toBe(deleted);
  // The keyboard goes on from the list, not from the window's first button.
  await app.page.waitForSelector("section button:focus");
  await say("继续");
  await sees("答：继续。完");
  const titles = await app.page.evaluate(async () =>
    (await api.sessions.list()).map(({ title }) => title),
  );
  // The reply was still coming when its session was deleted; its end must not have brought the
  // session back.
  expect(titles).not.toContain("不要了");
});

test("an idea becomes a project, and all is there after a restart", async () => {
  await goTo("首页");
  // The spaces around the idea are gone from the project's title below.
  await app.page.locator("textarea[aria-label=故事灵感]").fill("  守灯人的小说  ");
  // Whoever looks something up first finds the story again.
  await goTo("任务记录");
  await goTo("首页");
  await press("生成剧本");
  await expect.poll(() => app.page.url()).toContain("#/workbench/");
  const id = addressed();

  await app.restart();
  const project = await app.page.evaluate((projectId) => api.projects.get(projectId), id ?? "");
  expect(project).toMatchObject({ kind: "novel", title: "守灯人的小说" });
  await goTo("任务记录");
  await sees("守灯人的小说");
  await app.page.locator("main ::-p-text(另一个会话)").click();
  await sees("答：还能发送。完");
});

test("a window that closes while the disk refuses the conversation asks first", async () => {
  const obstacle = temporaryFor(join(app.dataRoot, "data", "sessions.json"));
  // A folder at the temporary file's path makes every write of the sessions fail there, until it
  // is removed.
  mkdirSync(obstacle);
  const asksNow = () =>
    app.page.evaluate(() => !dispatchEvent(new Event("beforeunload", { cancelable: true })));
  await say("满了");
  await sees("答：满了。完");
  await expect.poll(asksNow).toBe(true);
  // Listens before the close is requested, or the dialog could open unnoticed. Dismissing it keeps
  // the window open for the rest of the test.
  const question = new Promise<Dialog>((resolve) => app.page.once("dialog", resolve));
  await app.page.evaluate(() => void api.window.close());
  await (await question).dismiss();

  // It is tried again every few seconds.
  rmdirSync(obstacle);
  await expect.poll(asksNow).toBe(false);
  expect(readFileSync(join(app.dataRoot, "data", "sessions.json"), "utf8")).toContain("答：满了");
});
