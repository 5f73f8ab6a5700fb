import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestFeed } from "../../src/main/testing/testFeed.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const PANEL = "aside[aria-label=上下文面板]";

let app: App;
const { pressAround } = handsOn(() => app.page);

beforeAll(async () => {
  app = await launchApp({ width: 1080, height: 700 });
  await app.page.waitForSelector("nav");
});
afterAll(() => app?.close());

const textOf = (selector: string) => () =>
  app.page.$eval(selector, (element) => element.textContent).catch(() => null);

test("the keyboard reaches every page of the rail, and goes on in the page", async () => {
  const labels = await app.page.$$eval("nav button[title]", (items) =>
    items.map((item) => item.title).filter((title) => !/回到首页|登录|上下文|切换/.test(title)),
  );
  expect(labels).toHaveLength(19);
  await app.page.focus("nav button");
  for (const label of labels) {
    do await app.page.keyboard.press("Tab");
    while ((await app.page.$("nav button[title]:focus")) === null);
    await app.page.keyboard.press("Enter");
    await expect.poll(textOf("header b")).toBe(label);
    expect(await textOf("nav [aria-current=page]")()).toContain(label);
    await app.page.waitForSelector("main:focus-within");
    await app.page.focus("nav [aria-current=page]");
    const overflows = await app.page.evaluate(
      () => document.documentElement.scrollWidth > innerWidth,
    );
    expect(overflows, label).toBe(false);
  }
});

test("at twice the size the columns fold beside the page, and open for the keyboard", async () => {
  await app.page.setViewport({ width: 540, height: 350, deviceScaleFactor: 2 });
  await app.page.evaluate(() => {
    location.hash = "#/chat";
  });
  const create = await app.page.waitForSelector("section [aria-label=新建会话]");
  expect(await app.page.$eval("main", (page) => page.clientWidth)).toBeGreaterThan(400);
  const isShown = () =>
    create?.evaluate((button) => {
      const { x, y } = button.getBoundingClientRect();
      return button.contains(document.elementFromPoint(x + 9, y + 9));
    });
  expect(await isShown()).toBe(false);
  await app.page.keyboard.press("Tab");
  await create?.focus();
  await expect.poll(isShown).toBe(true);
  await app.page.setViewport(null);
});

test("the window starts in the last theme, then takes the core's", async () => {
  await pressAround("切换主题");
  await expect.poll(() => app.page.evaluate(() => localStorage.getItem("tm.theme"))).toBe("light");
  await app.page.evaluate(() => api.settings.set({ theme: "dark" }));
  await app.page.evaluateOnNewDocument(() => {
    const seen = new Set();
    Object.assign(globalThis, { seen });
    new MutationObserver(() => seen.add(document.documentElement.dataset.theme)).observe(document, {
      subtree: true,
      attributeFilter: ["data-theme"],
    });
  });
  await app.page.reload();
  await expect
    .poll(() => app.page.evaluate(() => [...((globalThis as { seen?: Set<unknown> }).seen ?? [])]))
    .toEqual(["light", "dark"]);
});

test("the context panel tells of the project shown and leads to its workbench", async () => {
  const id = await app.page.evaluate(async () => {
    const project = await api.projects.create({
      kind: "short_drama",
      title: "长夜灯塔",
      premise: "",
      target: {},
    });
    location.hash = `#/canvas/${project.id}`;
    return project.id;
  });
  await pressAround("切换上下文面板");
  await expect
    .poll(textOf(`${PANEL} dl`))
    .toContain("作品长夜灯塔体裁短剧章节3字数0场 / 镜头0 / 0");
  await pressAround("打开工坊");
  await expect.poll(() => app.page.url()).toContain(`#/workbench/${id}`);
  await expect.poll(textOf(PANEL)).toContain("这里是上下文信息区");
  await pressAround("关闭上下文面板");
});

test("a newer version is told once, until it is dismissed", async () => {
  const feed = await startTestFeed({ "/latest": { version: "99.0.0", notes: " 更快\n更稳 " } });
  await app.page.evaluate(
    (updateFeedUrl) => api.settings.set({ updateFeedUrl }),
    `${feed.origin}/latest`,
  );
  await app.page.reload();
  await pressAround("查看更新");
  await expect.poll(textOf("[role=dialog]")).toContain("更快\n更稳下载地址尚未配置");
  await pressAround("本次不再提示");
  await expect.poll(textOf("[role=dialog]")).toBeNull();
  expect(await app.page.$("[aria-label=关闭升级提示]")).toBeNull();
});
