/*
 * Tries the dialogs' focus, keys and presses on a page of widgets, which a Vite server of its own
 * delivers to a plain browser. One page serves the tests and is loaded anew before each, so open
 * dialogs don't carry over, but a changed viewport would. Focus moves some time after a press, so
 * the tests wait with `untilFocus` before they send keys.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import puppeteer, { type Browser, type Page } from "puppeteer-core";
import { createServer, type ViteDevServer } from "vite";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { installedBrowser } from "./observe.ts";

/** A development server beside this one would have the page loaded anew in the middle of a test. */
const cacheDir = mkdtempSync(join(tmpdir(), "vite-"));

let server: ViteDevServer;
let browser: Browser;
let page: Page;
const { press } = handsOn(() => page);

beforeAll(async () => {
  // Port 0 lets the system choose a free one; the address is read from `resolvedUrls` once the
  // server listens.
  server = await createServer({
    cacheDir,
    server: { host: "127.0.0.1", port: 0 },
    logLevel: "error",
  });
  await server.listen();
  // Chrome won't start as root with its sandbox on, so it is turned off for that user alone. Where
  // `getuid` doesn't exist, as on Windows, the sandbox stays.
  browser = await puppeteer.launch({
    executablePath: installedBrowser(),
    args: process.getuid?.() === 0 ? ["--no-sandbox"] : [],
  });
  page = await browser.newPage();
});

afterAll(async () => {
  await browser?.close();
  await server?.close();
  rmSync(cacheDir, { recursive: true, force: true });
});

beforeEach(async () => {
  await page.goto(`${server.resolvedUrls?.local[0]}widgets.html?view=overlays`);
});

/**
 * Several dialogs can be open at once, so the headings are searched for the title, which has to
 * match in full.
 */
const isOpen = (title: string) =>
  page.$$eval(
    "[role=dialog] h2",
    (heads, text) => heads.some((h) => h.textContent === text),
    title,
  );
/**
 * Gives "dialog" when the dialog itself has the focus, otherwise the tag with its text, such as
 * "BUTTON取消". The text tells buttons apart.
 */
const focused = () =>
  page.evaluate(() => {
    const element = document.activeElement;
    return element?.role === "dialog" ? "dialog" : element?.tagName + (element?.textContent ?? "");
  });
/** To be called before the press: on a busy machine the work may be over when the press is answered. */
const isBusy = () => page.waitForSelector("[role=dialog] [aria-busy=true]");
const untilFocus = (what: string) => expect.poll(focused).toBe(what);
const isFocusInside = () =>
  page.evaluate(() => document.activeElement?.closest("[role=dialog]") !== null);

test("the first free field takes the focus, once, and Tab stays inside", async () => {
  await press("表单对话框");
  await untilFocus("TEXTAREA");
  // Each letter draws the caller anew, with a new onClose.
  await page.keyboard.type("守灯人", { delay: 40 });
  expect(await page.$eval("[role=dialog] textarea", (area) => area.value)).toBe("守灯人");

  // Once forwards and once backwards. The keys go down in the order listed, so Shift is held
  // before Tab arrives.
  for (const keys of [["Tab"], ["Shift", "Tab"]] as const) {
    for (let step = 0; step < 7; step++) {
      for (const key of keys) await page.keyboard.down(key);
      for (const key of keys) await page.keyboard.up(key);
      expect(await isFocusInside()).toBe(true);
    }
  }
  await page.keyboard.press("Escape");
  await untilFocus("BUTTON表单对话框");
  expect(await isOpen("新建作品")).toBe(false);
});

test("Tab comes to the buttons behind a text that scrolls, and back", async () => {
  // At a height of 160 the dialog's text has to scroll, which makes its box a stop for Tab: the
  // DIV in the list below.
  await page.setViewport({ width: 800, height: 160 });
  await press("删除作品");
  await untilFocus("dialog");
  // Four stops, then the first two again, which shows that Tab goes round from the last button to
  // the first.
  for (const stop of ["BUTTON", "DIV", "BUTTON取消", "BUTTON永久删除", "BUTTON", "DIV"]) {
    await page.keyboard.press("Tab");
    expect(await focused()).toMatch(new RegExp(`^${stop}`));
  }
  // Loading the page anew doesn't reset the viewport, so later tests would inherit the low one.
  await page.setViewport({ width: 800, height: 600 });
});

test("a press on the backdrop closes as the button goes down, unless the caller forbids it", async () => {
  await press("表单对话框");
  await untilFocus("TEXTAREA");
  const title = await (await page.$("[role=dialog] h2"))?.boundingBox();
  // Pressed on the title and let go on the backdrop, as when a selection is dragged too far. That
  // must not close the dialog.
  await page.mouse.move(title?.x ?? 0, title?.y ?? 0);
  await page.mouse.down();
  await page.mouse.move(5, 5);
  await page.mouse.up();
  expect(await isOpen("新建作品")).toBe(true);
  // The pointer is still over the backdrop. Closing is expected before the button comes up again,
  // so a handler for whole clicks would fail here.
  await page.mouse.down();
  await expect.poll(() => isOpen("新建作品")).toBe(false);
  await page.mouse.up();

  await press("没有输入框的对话框");
  await untilFocus("dialog");
  await page.mouse.click(5, 5);
  expect(await isOpen("更新说明")).toBe(true);
  await page.locator("[role=dialog] button[aria-label=关闭]").click();
  await expect.poll(() => isOpen("更新说明")).toBe(false);
});

test("a double click on the button that opens a dialog leaves it open", async () => {
  const opener = await page.waitForSelector(
    '::-p-xpath(//button[normalize-space(.)="表单对话框"])',
  );
  // The second click can come when the dialog is already there and then hits its backdrop, which
  // would close it.
  await opener?.click({ count: 2 });
  await untilFocus("TEXTAREA");
});

test("Escape closes only what was opened last", async () => {
  await press("表单对话框");
  await untilFocus("TEXTAREA");
  // Opens a list inside the dialog, so the first Escape belongs to the list and only the second to
  // the dialog.
  await page.locator("[role=dialog] [aria-haspopup=listbox]").click();
  await page.waitForSelector("[role=listbox]");
  await page.keyboard.press("Escape");
  await expect.poll(() => page.$("[role=listbox]")).toBe(null);
  expect(await isOpen("新建作品")).toBe(true);
  await page.keyboard.press("Escape");

  await press("抽屉");
  await untilFocus("dialog");
  await press("删除角色");
  await expect.poll(() => isOpen("删除作品")).toBe(true);
  await page.keyboard.press("Escape");
  await expect.poll(() => isOpen("删除作品")).toBe(false);
  // The drawer under the confirmation must still be open; it takes an Escape of its own.
  expect(await isOpen("沈砚")).toBe(true);
  await page.keyboard.press("Escape");
  await untilFocus("BUTTON抽屉");
});

test("a confirmation can't be left while it works, and stays after a failure", async () => {
  await press("菜单");
  await untilFocus("BUTTON在编辑器中打开");
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await untilFocus("dialog");
  await Promise.all([isBusy(), press("永久删除")]);
  // Neither Escape nor a press on the backdrop may close the dialog while it is busy.
  await page.keyboard.press("Escape");
  await page.mouse.click(5, 5);
  expect(await isOpen("删除作品")).toBe(true);
  // The dialog closes by itself when the work is done, which may take longer than the poll's usual
  // wait.
  await expect.poll(() => isOpen("删除作品"), { timeout: 3000 }).toBe(false);
  await untilFocus("BUTTON菜单");

  await press("删不掉的作品");
  await Promise.all([isBusy(), press("删除")]);
  // Buttons that can be pressed again mean that the work has ended. As it failed, the dialog is
  // still open and can be cancelled.
  await page.waitForSelector("[role=dialog] footer button:enabled");
  expect(await isOpen("删除作品")).toBe(true);
  await press("取消");
  await expect.poll(() => isOpen("删除作品")).toBe(false);
});
