/*
 * Drives the window's page for video drafts against a local server that plays the draft service.
 * The setup stores the service's address and a key, and makes two works whose chapters hold text.
 * Tests assign `answer` to choose how requests are met. They share one app, so the drafts listed,
 * the work chosen and the payload folder carry over from one test to the next, and their order
 * matters.
 */
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type LocalServer, startLocalServer } from "../../src/main/selfcheck/localServer.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

const KEY = "capcut-secret-key";
const DRAFT = "https://drafts.example/1";

const browser = systemBrowser();

const works = (response: ServerResponse) => void response.end(JSON.stringify({ url: DRAFT }));
const talksNonsense = (response: ServerResponse) => void response.end("<h1>欢迎</h1>");
const refuses = (response: ServerResponse) => void response.writeHead(403).end(`no ${KEY}`);

/** The draft service, and how it answers. */
let service: LocalServer;
let answer = works;
let app: App;
let payloads: string;
const { press, sees, shown, open } = handsOn(() => app.page);
beforeAll(async () => {
  // `answer` is looked up at each request, so assigning it changes the reply without a new server.
  service = await startLocalServer((_, response) => answer(response));
  app = await launchApp({
    width: 1080,
    height: 700,
    env: browser.env,
    settings: { capcutBaseUrl: service.origin },
  });
  payloads = join(app.dataRoot, "data", "capcut-payloads");
  await app.page.evaluate(async (capcutApiKey) => {
    await api.settings.set({ capcutApiKey });
    for (const [kind, title] of [
      ["comic_drama", "长夜灯塔"],
      ["short_drama", "雨夜归人"],
    ] as const) {
      const { id, volumes } = await api.projects.create({ kind, title, premise: "", target: {} });
      // The title doubles as the chapter's text, so a payload with the text 第2集 shows that the
      // second episode was sent.
      for (const { id: chapterId, title: content } of volumes[0]?.chapters ?? []) {
        await api.projects.updateChapter(id, chapterId, { content });
      }
    }
    location.hash = "#/capcut";
  }, KEY);
});
afterAll(async () => {
  await app?.close();
  await service?.close();
  browser.remove();
});

async function show(page: "home" | "capcut"): Promise<void> {
  await open(page);
  // Runs inside the page, where this module's variables can't be reached, so the wanted state
  // comes in as an argument.
  const isShown = (wanted: boolean) => wanted === (document.querySelector("main select") !== null);
  await app.page.waitForFunction(isShown, {}, page === "capcut");
}
const choose = (title: string) =>
  app.page.$eval(
    "main select",
    (select, wanted) => {
      const option = [...select.options].find(({ text }) => text.endsWith(wanted));
      select.value = option?.value ?? "";
      // Setting a value by script fires no event; without this one the page would not hear of the
      // choice.
      select.dispatchEvent(new Event("change", { bubbles: true }));
    },
    title,
  );

test("a draft of one episode is made while the creator is elsewhere, then opened and deleted", async () => {
  let waiting: ServerResponse | undefined;
  // Keeps the response open, so the draft stays in the making until the test hands it to `works`.
  answer = (response) => {
    waiting = response;
  };
  await (await app.page.waitForSelector("main form select"))?.focus();
  await app.page.keyboard.type("2");
  await sees("集 / 话1");
  await sees("接口未确认");
  await app.page.locator("main input").fill("第一集");
  await press("生成剪映草稿");
  await sees("正在创建…");
  await expect.poll(() => waiting).toBeDefined();
  const { texts } = JSON.parse(await text((waiting as ServerResponse).req));
  expect(texts).toEqual([{ text: "第2集", durationSec: 5 }]);
  await show("home");
  // The reply comes while home is shown, so the notice can't depend on the page that asked for the
  // draft.
  if (waiting) works(waiting);
  await sees("已生成剪映草稿《第一集》");

  await show("capcut");
  await sees("1 条");
  await sees("接口可用");
  await press("打开链接");
  await expect.poll(browser.opened).toBe(`${DRAFT}\n`);
  browser.breakDown();
  await press("打开链接");
  await sees("打开失败：可到技能文档手动查看草稿");

  await press("删除");
  await press("确认删除");
  await sees("还没有剪映草稿");
});

test("a failed draft says that its payload was saved only when it was", async () => {
  answer = refuses;
  rmSync(payloads, { recursive: true, force: true });
  // A file where the folder belongs makes saving the payload fail, on top of the refused request.
  writeFileSync(payloads, "in the folder's place");
  await press("生成剪映草稿");
  await sees("草稿创建失败");
  await sees("接口未确认");
  // Two parts after the split mean that the status is shown exactly once.
  expect((await shown()).split("HTTP 403")).toHaveLength(2);
  expect(await shown()).not.toMatch(/JSON 已保存/);

  rmSync(payloads);
  mkdirSync(payloads);
  answer = talksNonsense;
  await press("生成剪映草稿");
  await sees("草稿 JSON 已保存到数据目录");
  await sees("2 条");
  expect(readdirSync(payloads)).toHaveLength(1);

  await service.close();
  await choose("长夜灯塔");
  await sees("草稿创建失败 · 《雨夜归人》");
  await press("生成剪映草稿");
  await sees("3 条");
  // The unreachable service adds a second payload to the one kept after the unreadable reply.
  // Three drafts are listed by now, since the refused one has an entry but no file.
  expect(readdirSync(payloads)).toHaveLength(2);
  expect(await shown()).not.toContain(KEY);
  expect(readFileSync(join(app.dataRoot, "data", "capcut-drafts.json"), "utf8")).not.toContain(KEY);
});

test("works that can't be read are no missing works", async () => {
  const projects = join(app.dataRoot, "projects");
  // With a plain file in its place the folder can't be read, which is not the same as holding no
  // works.
  renameSync(projects, `${projects}-away`);
  writeFileSync(projects, "in the folder's place");
  await show("home");
  await show("capcut");
  await sees("作品列表加载失败");
  rmSync(projects);
  renameSync(`${projects}-away`, projects);
  await press("重试");
  // The work chosen before, not the first of the list.
  await sees("一键生成剪映草稿长夜灯塔");
});

test("the way to the settings ends at the service's address", async () => {
  await press("去设置配置接口");
  const address = await app.page.waitForSelector(`main input[value="${service.origin}"]`);
  // Threshold 1 asks for the whole field to be in view, not just an edge of it.
  await expect.poll(() => address?.isIntersectingViewport({ threshold: 1 })).toBe(true);
});
