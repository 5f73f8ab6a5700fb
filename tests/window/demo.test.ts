import puppeteer, { type Browser, type Page } from "puppeteer-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { serveDemo } from "../../scripts/demoServer.ts";
import { GATEWAY_KEY_PREFIX } from "../../src/shared/brand.ts";
import { BUILT_PROGRAM } from "../builtProgram.ts";
import { handsOn } from "./hands.ts";
import { installedBrowser } from "./observe.ts";

vi.stubGlobal("location", { hash: "" });
vi.stubGlobal("window", { addEventListener: () => {} });
const { PAGES } = await import("../../src/renderer/src/shell/router.ts");
vi.unstubAllGlobals();
const { PAGE_LABEL } = await import("../../src/renderer/src/shell/pageLabels.ts");

const TEXT = "main .cm-content";

let browser: Browser;
let page: Page;
let address = "";
const complaints: string[] = [];

const { sees, open } = handsOn(() => page);
beforeAll(async () => {
  address = await serveDemo(BUILT_PROGRAM, 0);
  browser = await puppeteer.launch({
    executablePath: installedBrowser(),
    args: ["--no-sandbox"],
    defaultViewport: { width: 1440, height: 900 },
  });
  page = await browser.newPage();
  page.on("console", (message) => {
    if (["error", "warn"].includes(message.type())) complaints.push(message.text());
  });
  page.on("pageerror", (error) => complaints.push(String(error)));
  await page.goto(address);
});
afterAll(() => browser?.close());

const textOf = (selector: string) => () =>
  page.$eval(selector, (element) => element.textContent ?? "");
const fill = (name: string, text: string) =>
  page.locator(`::-p-aria([name="${name}"][role="textbox"])`).fill(text);

/** Clicks the first such button, tab or menu item of the page, or of the dialog over it. */
async function press(name: string): Promise<void> {
  const place = (await page.$("[role=dialog]")) ? '//*[@role="dialog"]' : "";
  const hasName = `@aria-label="${name}" or contains(normalize-space(.), "${name}")`;
  await page.locator(`::-p-xpath(${place}//button[not(@disabled)][${hasName}])`).click();
}

test("a plain browser shows every page", async () => {
  for (const id of PAGES) {
    await open(id);
    // Without a login the account page takes its place.
    await expect.poll(textOf("header b")).toBe(PAGE_LABEL[id === "profile" ? "account" : id]);
    // The page itself, not what stands there while its parts are fetched.
    await expect.poll(textOf("main")).not.toMatch(/^(加载中…)?$/);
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
  const work = (await page.evaluate(() => location.hash)).split("/")[2];
  await press("4. 第4章（新）");
  await page.click(TEXT);
  await page.keyboard.type("雾散了。");
  // No save had the time to come back.
  await page.reload();
  await press("4. 第4章（新）");
  await sees("雾散了。");

  await open("chat");
  await press("新建会话");
  await sees("对话 · 0 条消息");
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
  await sees("¥109.50");
  await page.locator("input[type=password]").fill(`${GATEWAY_KEY_PREFIX}0123456789`);
  await press("校验并绑定");
  await sees("密钥已绑定");

  await page.reload();
  await sees("¥109.50");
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
