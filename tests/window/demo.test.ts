/*
 * Serves the built program as a demo and uses it in a plain browser: pages have to draw, work has
 * to outlast a reload, studios have to bring results, and nothing may be claimed before it is
 * known. One page and its stored data are shared by the tests, except the last, which opens
 * contexts of its own. Console errors, warnings and uncaught errors of the shared page gather in
 * `complaints`; it is never emptied, so one early complaint fails the later checks too.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import puppeteer, { type Browser, type ElementHandle, type Page } from "puppeteer-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { serveDemo } from "../../scripts/demoServer.ts";
import { GATEWAY_KEY_PREFIX } from "../../src/shared/brand.ts";
import { BUILT_PROGRAM } from "../builtProgram.ts";
import { handsOn } from "./hands.ts";
import { installedBrowser } from "./observe.ts";

// Node has neither a page address nor a window to listen on, so these stand in while the router
// module loads.
vi.stubGlobal("location", { hash: "" });
vi.stubGlobal("window", { addEventListener: () => {} });
/**
 * Imported dynamically because static imports are hoisted and would run before the stubs are set.
 */
const { PAGES } = await import("../../src/renderer/src/shell/router.ts");
vi.unstubAllGlobals();
const { PAGE_LABEL } = await import("../../src/renderer/src/shell/pageLabels.ts");

const TEXT = "main .cm-content";

let browser: Browser;
let page: Page;
let address = "";
const complaints: string[] = [];
const files = mkdtempSync(join(tmpdir(), "demo-"));

const { shown, sees, open, press, pressAround } = handsOn(() => page);
beforeAll(async () => {
  address = await serveDemo(BUILT_PROGRAM, 0);
  browser = await puppeteer.launch({
    executablePath: installedBrowser(),
    args: ["--no-sandbox"],
    defaultViewport: { width: 1440, height: 900 },
  });
  page = await browser.newPage();
  // Both listeners are set before the first `goto`, so what goes wrong during the first load is
  // caught too.
  page.on("console", (message) => {
    if (["error", "warn"].includes(message.type())) complaints.push(message.text());
  });
  page.on("pageerror", (error) => complaints.push(String(error)));
  await page.goto(address);
});
afterAll(async () => {
  await browser?.close();
  rmSync(files, { recursive: true });
});

/**
 * Gives a function, not a text, so that `expect.poll` can read anew at each try. `$eval` throws
 * while the element is missing, which the poll takes as one more failed try.
 */
const textOf = (selector: string) => () =>
  page.$eval(selector, (element) => element.textContent ?? "");
const fill = (name: string, text: string) =>
  page.locator(`::-p-aria([name="${name}"][role="textbox"])`).fill(text);

/** Until the page is loaded again: the demo takes as long as the core would, and nobody watches. */
const hurry = () =>
  page.evaluate(() => {
    // The original has to be kept, or `sooner` would call itself once it has taken its place. A
    // wait of 600 ms becomes 60.
    const later = window.setTimeout;
    const sooner = (act: () => void, ms = 0) => later(act, ms / 10);
    window.setTimeout = sooner as typeof setTimeout;
  });

test("a plain browser shows every page", async () => {
  for (const id of PAGES) {
    await open(id);
    // Without a login the account page takes its place.
    await expect.poll(textOf("header b")).toBe(PAGE_LABEL[id === "profile" ? "account" : id]);
    // The page itself, not what stands there while its parts are fetched.
    await expect.poll(textOf("main")).not.toMatch(/^(加载中…)?$/);
    // Lets the page's requests end before the next page opens, so that their complaints are in the
    // list when it is checked after the loop.
    await page.waitForNetworkIdle({ idleTime: 200 });
  }
  expect(complaints).toEqual([]);
});

test("what is done in a plain browser outlasts a reload", async () => {
  await open("home");
  await fill("故事灵感", "守灯人在雾里听见了第二声钟响");
  await press("生成剧本");
  await press("全书大纲");
  await sees("大纲已生成，章节骨架已写回。");
  // An address such as #/page/abc splits into "#", "page" and "abc", so index 2 is the work's id.
  // The canvas steps before and after the reload need it.
  const work = (await page.evaluate(() => location.hash)).split("/")[2];
  await press("4. 第4集（新）");
  await page.click(TEXT);
  await page.keyboard.type("雾散了。");
  // No save had the time to come back.
  await page.reload();
  await press("4. 第4集（新）");
  await sees("雾散了。");
  // Called only now because the reload above would have undone it.
  await hurry();

  await open("chat");
  await pressAround("新建会话");
  await sees("对话 · 0 条消息");
  // Waits until the field takes input; keys sent to a disabled one would be lost.
  const composer = await page.waitForSelector("textarea[aria-label=创作指令]:enabled");
  await composer?.type("帮我理一理大纲");
  await page.keyboard.press("Enter");
  await sees("第一卷大纲（示例产出）");

  await open(`canvas/${work}`);
  await press("新建节点");
  await page.locator("[role=menu] ::-p-text(自由文本)").click();
  await sees("已新建文本节点");

  await open("market");
  await press("第三方技能市场");
  await press("番茄小说写作大师");
  await press("安装");
  await sees("「番茄小说写作大师」安装成功");
  await page.keyboard.press("Escape");

  await open("account");
  await fill("用户名", "林间");
  await page.locator("input[type=password]").fill("mima");
  await page.keyboard.press("Enter");
  await sees("¥36.50");
  await fill("兑换码", "INKWREN-DEMO");
  await press("兑换");
  // The code adds ¥73.00 to the ¥36.50 shown after the login. The sum, not the first balance, has
  // to be there after the reload.
  await sees("¥109.50");
  // The same selector that found the login's password now finds the field for the key, since the
  // login form has given way.
  await page.locator("input[type=password]").fill(`${GATEWAY_KEY_PREFIX}0123456789`);
  await press("校验并绑定");
  await sees("密钥已绑定");

  await page.reload();
  await sees("¥109.50");
  // The balance is kept over the reload but the bound key is not.
  await sees("未绑定密钥");
  await open("chat");
  await sees("第一卷大纲（示例产出）");
  await open(`canvas/${work}`);
  await page.waitForSelector('[aria-label="文本：新建文本"]');
  await open("market");
  await press("第三方技能市场");
  await page.waitForSelector('[aria-label="卸载技能 番茄小说写作大师"]');
  expect(complaints).toEqual([]);
});

test("drafts and pictures outlast a reload, as far as the browser has room", async () => {
  const upload = async (picker: string, path: string) => {
    const field = await page.waitForSelector(picker);
    await (field as ElementHandle<HTMLInputElement>).uploadFile(path);
  };
  // An image that failed to load has a natural width of 0, so this passes only when a picture can
  // really be drawn, not when there is merely an element for it.
  const showsPicture = () =>
    page.waitForFunction(() =>
      [...document.querySelectorAll("main img, [role=dialog] img")].some(
        (picture) => (picture as HTMLImageElement).naturalWidth > 0,
      ),
    );
  const small = join(files, "灯.png");
  // A shot of the page's corner serves as a real picture, so the test needs no file of its own.
  writeFileSync(small, await page.screenshot({ clip: { x: 0, y: 0, width: 40, height: 40 } }));
  const large = join(files, "海.png");
  // Five million zero bytes are no picture; only the size matters here. Uploaded twice, they put
  // the browser's storage to the test.
  writeFileSync(large, Buffer.alloc(5_000_000));

  await open("media");
  await press("新建草稿");
  await fill("标题", "守灯人的一天");
  await upload("input[type=file]", small);
  await sees("已添加 1 张配图");
  await press("保存草稿");
  await sees("草稿已保存到发布队列");
  await open("canvas/proj-niwang");
  await sees("2 集 · 2 场");
  await upload("main input[type=file]", small);
  await sees("已上传「灯.png」");

  await page.reload();
  await showsPicture();
  await open("media");
  await sees("守灯人的一天");
  await press("编辑");
  await showsPicture();
  await page.keyboard.press("Escape");

  await open("canvas/proj-niwang");
  await sees("2 集 · 2 场");
  for (const count of [1, 2]) {
    await upload("main input[type=file]", large);
    // Splitting at a phrase gives one piece more than it occurs, hence the minus one. The second
    // upload must wait for a second message, or the first one would pass for it.
    await expect.poll(async () => (await shown()).split("已上传「海.png」").length - 1).toBe(count);
  }
  // Two pieces mean one occurrence: of the two large uploads, just one is said to last only until
  // a reload.
  expect((await shown()).split("它只保留到刷新页面")).toHaveLength(2);
  expect(complaints).toEqual([]);
});

const WRITER = "scriptWriter/proj-niwang";

/** Without an address the next step is on the same page. */
const STUDIO_STEPS: {
  address?: string;
  fields?: Record<string, string>;
  buttons: string[];
  result: string;
}[] = [
  {
    address: "idea",
    fields: { "主题 / 一句话想法": "雾里的灯塔" },
    buttons: ["生成灵感方案"],
    result: "主角只有七天来了结「雾里的灯塔」",
  },
  {
    address: "polish",
    fields: { 原文: "灯已经灭了。他没有回头。" },
    buttons: ["开始润色"],
    result: "-2（减少 17%）",
  },
  {
    address: "outlinePlan",
    buttons: ["生成全书大纲", "重新生成"],
    result: "大纲已生成，章节骨架已写回。",
  },
  { address: `${WRITER}/diagnose`, buttons: ["开始诊断"], result: "一键套用修正稿" },
  { address: `${WRITER}/characters`, buttons: ["生成角色小传"], result: "角色小传1 人" },
  { address: `${WRITER}/dialogue`, buttons: ["改写整段"], result: "改写结果34 字" },
  { buttons: ["自由剧本", "大纲与分集"], result: "自由剧本 · 分集大纲" },
  {
    fields: { "故事设定 / 一句话故事 *": "守灯人之子" },
    buttons: ["生成分集大纲"],
    result: "识别到 12 集",
  },
  {
    address: "promoVideo",
    fields: { 产品名: "守夜灯" },
    buttons: ["AI 生成方案"],
    result: "共 4 个方向",
  },
  { buttons: ["生成完整分镜脚本"], result: "守夜灯出场" },
  {
    address: "selling",
    fields: { 商品名: "守夜灯", "卖点（至少 1 条，最多 12 条）": "不刺眼" },
    buttons: ["AI 生成种草脚本"],
    result: "是因为不刺眼。",
  },
  { buttons: ["生成分镜表"], result: "7 个镜头" },
  {
    address: "media",
    buttons: ["一部短剧从剧本到成片", "用这个热点写文章", "生成初稿"],
    result: "初稿已生成",
  },
  { buttons: ["保存草稿"], result: "草稿已保存到发布队列" },
];

test("every studio brings what it was asked for", async () => {
  // The reloads in the tests before have put the page's own timer back.
  await hurry();
  // Written straight into the browser's storage, without going through a settings page.
  await page.evaluate(() => localStorage.setItem("tm.settings:get", '{"streaming":false}'));
  for (const { address, fields = {}, buttons, result } of STUDIO_STEPS) {
    if (address) await open(address);
    for (const [name, text] of Object.entries(fields)) await fill(name, text);
    for (const button of buttons) await press(button);
    await sees(result);
    // Looked at after the result has shown, so a step that brings the right text along with an
    // alert fails as well.
    const failures = await page.$$eval("[role=alert]", (all) => all.map((one) => one.textContent));
    expect(failures).toEqual([]);
  }
  expect(complaints).toEqual([]);
});

const PAGES_THAT_LOAD = [
  "chat",
  "novel",
  "projects",
  "canvas/proj-niwang",
  "scriptWriter/proj-niwang",
  "workbench/proj-niwang",
  "capcut",
  "market",
  "account",
];

test("nothing is said of what isn't known yet", async () => {
  await Promise.all(
    PAGES_THAT_LOAD.map(async (place) => {
      // Each in a context of its own: the engine draws only the front page of one.
      const context = await browser.createBrowserContext();
      const fresh = await context.newPage();
      // Runs before the page's own scripts and so sees the first text drawn. The function is sent
      // over as source, which is why it may use nothing from this module.
      await fresh.evaluateOnNewDocument(rememberTexts);
      await fresh.goto(`${address}/#/${place}`);
      // The wait ends at the first truthy value. An empty array is truthy, so a page on which no
      // text ever vanished ends it too.
      const gone = await fresh.waitForFunction(() =>
        (window as unknown as { goneOnceStill(): string[] }).goneOnceStill(),
      );
      const texts = await gone.jsonValue();
      // With the m flag, ^ matches at the start of a line, so a vanished「0 集」is caught and「10 集」is
      // not. The other phrases count anywhere in a text.
      expect(texts.join("\n"), place).not.toMatch(/^0|共 0|未(选择|开始|连接)|暂无|不存在/m);
    }),
  );
});

/** Runs in the page: what has been there to read, and no longer is once nothing changes. */
function rememberTexts(): void {
  // Only elements without child elements are read, so a text isn't collected once more with each
  // of its ancestors.
  const texts = () =>
    Array.from(document.querySelectorAll("body :not(:has(*))"), (leaf) => leaf.textContent);
  const seen = new Set<string>();
  let changedAt = performance.now();
  // Looks once per frame. The set only grows, so a larger size means a text not seen before, and
  // only that starts the quiet time again.
  requestAnimationFrame(function look() {
    const before = seen.size;
    for (const text of texts()) seen.add(text);
    if (seen.size > before) changedAt = performance.now();
    requestAnimationFrame(look);
  });
  Object.assign(window, {
    // False until something was seen and a second has passed without a new text; then the seen
    // texts that are no longer there.
    goneOnceStill: () =>
      seen.size > 0 &&
      performance.now() - changedAt > 1000 &&
      [...seen].filter((text) => !texts().includes(text)),
  });
}
