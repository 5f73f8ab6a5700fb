import { mkdirSync, rmdirSync, writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { join } from "node:path";
import type { ElementHandle } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { temporaryFor } from "../../src/main/base/files.ts";
import { type LocalServer, startLocalServer } from "../../src/main/selfcheck/localServer.ts";
import type { MockReply } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

/**
 * 616 characters: 16 up to the last line break, then 60 sentences of 10. Without its three line
 * breaks the text has the 613 that the page counts.
 */
const BODY = `灯塔的灯灭了三天。\n\n谁在守夜\n${"他把钥匙放在窗台上。".repeat(60)}`;
const PNG = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);

const browser = systemBrowser();

/**
 * Makes a handler that answers with the value as JSON. Of the feeds below, three give topics, four
 * in all; the other three (404, HTML, and a title of two million characters) must be reported as
 * failed.
 */
const json = (value: unknown) => (response: ServerResponse) => response.end(JSON.stringify(value));
/** Stand-ins for feeds of every sort, by their paths. */
const FEEDS: Record<string, (response: ServerResponse) => unknown> = {
  "/good": json([{ id: 1, title: "灯塔熄灯", source: "微博", hot: 982, tags: ["#小说", "守夜"] }]),
  "/slow": (response) => setTimeout(json({ data: [{ word: "慢热短剧" }] }), 200, response),
  "/gone": (response) => response.writeHead(404).end(),
  "/nonsense": (response) => response.end("<h1>欢迎</h1>"),
  "/huge": (response) => response.end(JSON.stringify([{ title: "长".repeat(2_000_000) }])),
  "/repeated": json({
    items: [
      { id: "1", title: "同号甲" },
      { id: "1", title: "同号乙" },
    ],
  }),
};

let feeds: LocalServer;
/**
 * Read anew at each request. It may be a promise, and one that never settles keeps a run going
 * until it is stopped.
 */
let answer: MockReply | Promise<MockReply>;
let app: App;
const { press, sees, open, shown, pasted } = handsOn(() => app.page);
beforeAll(async () => {
  writeFileSync(join(browser.folder, "灯.png"), PNG);
  // One byte more than 2 MiB, so just too large.
  writeFileSync(join(browser.folder, "大.png"), Buffer.alloc(2 ** 21 + 1));
  feeds = await startLocalServer(({ url = "" }, response) => FEEDS[url]?.(response));
  app = await launchApp({
    model: { reply: () => answer },
    env: browser.env,
    settings: { hotTopicSources: Object.keys(FEEDS).map((path) => feeds.origin + path) },
  });
  await open("media");
  // The list is there once the slowest feed is.
  await app.page.waitForSelector("main ::-p-text(显示 4 / 4 条)");
});
afterAll(async () => {
  await app?.close();
  await feeds?.close();
  browser.remove();
});

const dialogs = () =>
  app.page.$$eval("[role=dialog] h2", (titles) => titles.map((title) => title.textContent));
const drafts = () => app.page.evaluate(() => api.publish.drafts());
/**
 * A picture that is broken or not loaded yet has a natural width of 0 and doesn't count.
 */
const shownPictures = () =>
  app.page.$$eval(
    "[role=dialog] img",
    (all) => all.filter((image) => image.naturalWidth > 0).length,
  );

test("feeds of every sort make one list, and the right topic opens", async () => {
  await sees("3 个数据源拉取失败，已展示其余来源的热点。");
  await sees("显示 4 / 4 条");
  // Two topics of one feed have the same id. The dialog must still show the one that was clicked,
  // not the first with that id.
  await press("同号乙");
  await sees("尚未分析");
  await press("AI 分析这条");
  await sees("【综合】");
  expect(await app.page.$eval("[role=dialog] h3", (title) => title.textContent)).toBe("同号乙");
  await app.page.keyboard.press("Escape");
  await sees("未分析");

  await press("AI 分析全部热点");
  await sees("已完成 4 条热点的本地舆情分析");
  // The tag with its count: one topic has it, so 1 of 4 remains.
  await press("#小说1");
  await sees("显示 1 / 4 条 · 标签 #小说 · 已按相关度排序");
  await press("灯塔熄灯");
});

test("a topic becomes an article with pictures, and waits in the queue", async () => {
  // The model never answers, so the dialog can be checked in the middle of a run: Escape and
  // cancel must not close it before the run is stopped.
  answer = new Promise(() => {});
  await press("用这个热点写文章");
  await press("生成初稿");
  await sees("正在拆解热点");
  await app.page.keyboard.press("Escape");
  expect(await dialogs()).toEqual(["AI 创作文章"]);
  await app.page.waitForSelector("[role=dialog] button:disabled ::-p-text(取消)");
  await press("停止");
  await press("取消");
  expect(await dialogs()).toEqual([]);

  // Dressed up the way a model might do it: a label, bold marks and quotes around the title, and a
  // heading mark in the text. The draft saved below must have none of these.
  answer = `**标题：“守夜的人”**\n\n${BODY.replace("谁", "## 谁")}`;
  await press("灯塔熄灯");
  await press("用这个热点写文章");
  await press("生成初稿");
  await expect.poll(dialogs).toEqual(["新建草稿"]);

  const picker = (await app.page.$(
    "[role=dialog] input[type=file]",
  )) as ElementHandle<HTMLInputElement>;
  // The small picture is chosen twice and counts twice; the large one between them is skipped
  // without ending the upload.
  await picker.uploadFile(
    ...["灯.png", "大.png", "灯.png"].map((name) => join(browser.folder, name)),
  );
  await sees("大.png 超过 2MB，已跳过");
  await expect.poll(shownPictures).toBe(2);
  // 小红书 isn't pressed, yet it comes first among the saved platforms: it is chosen from the start.
  for (const platform of ["抖音视频", "公众号", "头条号"]) await press(platform);

  // One key doesn't lose the article, nor does a full disk.
  await app.page.keyboard.press("Escape");
  expect(await dialogs()).toEqual(["新建草稿", "放弃这篇草稿？"]);
  await press("取消");
  // A folder in the place of the temporary file makes saving fail. The editor has to stay open
  // with the article until the obstacle is removed and saving works.
  const obstacle = temporaryFor(join(app.dataRoot, "data", "publish-drafts.json"));
  mkdirSync(obstacle);
  await press("保存草稿");
  await sees("没有写入磁盘");
  expect(await dialogs()).toEqual(["新建草稿"]);
  rmdirSync(obstacle);
  await press("保存草稿");
  await sees("草稿已保存到发布队列");
  expect(await drafts()).toMatchObject([
    {
      title: "守夜的人",
      content: BODY,
      platforms: ["xiaohongshu", "douyin", "wechatMp", "toutiao"],
      note: "小说",
      status: "draft",
    },
  ]);
});

test("each platform gets its own text, and a draft counts as published once the page opened", async () => {
  await app.restart();
  await open("media");
  // Topics that come push the queue down.
  await sees("显示 4 / 4 条");
  const texts = {
    小红书: `✨ 守夜的人\n\n${BODY}\n\n#小说`,
    // As many whole sentences as fit.
    抖音视频: `守夜的人\n\n${BODY.slice(0, 496)}`,
    公众号: `守夜的人\n\n${BODY}`,
    头条号: `守夜的人\n\n${BODY}`,
  };
  for (const [platform, text] of Object.entries(texts)) {
    await app.page.locator(`main button[title="复制${platform}适配文案"]`).click();
    await sees(`已复制${platform}适配文案`);
    expect(await pasted(), platform).toBe(text);
  }

  await press("编辑");
  // The pictures were stored with the draft and have outlived the restart.
  await expect.poll(shownPictures).toBe(2);
  await press("发布…");
  await expect.poll(dialogs).toEqual(["发布确认"]);
  await press("抖音视频");
  await sees("只会复制正文 613 字中的前 493 字");
  browser.breakDown();
  await press("复制文案并打开发布页");
  await sees("系统浏览器没有打开");
  // With no page opened the draft is ready, but must not count as published.
  expect(await drafts()).toMatchObject([{ status: "ready" }]);

  browser.repair();
  await press("复制文案并打开发布页");
  await sees("（正文 613 字中的前 493 字）并打开发布页；请在平台页面确认发布");
  expect(browser.opened()).toMatch(/creator-micro\/content\/upload\n$/);
  expect(await pasted()).toBe(texts.抖音视频);
  const published = [{ status: "published", publishedAt: expect.any(String) }];
  expect(await drafts()).toMatchObject(published);

  await press("编辑");
  await press("发布…");
  await expect.poll(dialogs).toEqual(["发布确认"]);
  await press("取消");
  // Opening the confirmation again and leaving it doesn't take back that the draft was published.
  expect(await drafts()).toMatchObject(published);
});

test("of an article that is stopped twice the newer part can be edited, for its own platform", async () => {
  await press("灯塔熄灯");
  await press("用这个热点写文章");
  for (const [platform, title, line] of [
    ["小红书", "第一班船", "码头上没有人应声。"],
    ["抖音视频", "最后一班船", "缆绳自己松开了。"],
  ] as const) {
    await press(platform);
    // Words that the queue doesn't show: else the run is stopped before its first one.
    answer = { begun: `标题：${title}\n${line}`, goesSilent: true };
    await press("生成");
    // The run is stopped only once its words have arrived, so there is an unfinished text to keep.
    await sees(line);
    await press("停止");
    await sees("稿子没有写完");
  }
  await sees("上一稿没有写完，留在「对话」里");
  // Chosen after the run was stopped. The article was written for 抖音视频, and the editor must still
  // open with that platform alone.
  await press("公众号");
  await app.page.keyboard.press("Escape");
  expect(await dialogs()).toEqual(["AI 创作文章", "放弃这篇没写完的稿子？"]);
  await press("取消");
  await press("放进编辑器");
  await expect.poll(dialogs).toEqual(["新建草稿"]);
  await app.page.waitForSelector('[role=dialog] input[value="最后一班船"]');
  const chosen = "[role=dialog] [aria-pressed=true]";
  expect(await app.page.$$eval(chosen, (all) => all.map((chip) => chip.textContent))).toEqual([
    "抖音视频",
  ]);

  await press("保存草稿");
  await sees("未写完");
  await press("编辑");
  await sees("结尾不完整");
  await press("就写到这里");
  await press("保存草稿");
  // Declaring the text finished has to remove the mark from the queue too, once the draft is
  // saved.
  await expect.poll(shown).not.toContain("未写完");
});
