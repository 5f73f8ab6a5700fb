/*
 * Tests how the window and the processes behind it come to an end: which keys the page may not
 * receive, when closing asks first, what is still saved on a signal, and how a frozen engine is
 * dealt with. The model never answers, so a reply stays awaited until it is stopped. The last two
 * tests end the core, which is why they come last and the final one begins with a restart.
 */
import { spawn } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { Dialog } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { PAGE_LEAVES } from "../../src/bridge/leaving.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp, PROGRAM } from "./launch.ts";
import { connect } from "./observe.ts";

let app: App;
const { press, pressAround, open } = handsOn(() => app.page);
beforeAll(async () => {
  // It never answers.
  app = await launchApp({ model: { reply: () => new Promise(() => {}) } });
});
afterAll(() => app?.close());

test("keys of the engine do nothing: neither a new page nor developer tools", async () => {
  await app.page.evaluate(() => {
    const passed: string[] = [];
    Object.assign(globalThis, { passed });
    addEventListener("keydown", (event) => {
      // Records a key that no earlier listener has cancelled; those the app suppresses are missing
      // from the list.
      if (!event.defaultPrevented) passed.push(event.key);
    });
  });
  const { keyboard } = app.page;
  for (const key of ["F5", "F12", "a"] as const) await keyboard.press(key);
  await keyboard.down("Control");
  for (const key of ["r", "s", "c"] as const) await keyboard.press(key);
  await keyboard.down("Shift");
  for (const key of ["I", "J", "R"] as const) await keyboard.press(key);
  await keyboard.up("Shift");
  await keyboard.up("Control");
  const passed = await app.page.evaluate(() => (globalThis as { passed?: string[] }).passed);
  // Control and Shift are recorded themselves, and c gets through with Control held, as copying
  // needs it. F5, F12, r, s, I, J and R are absent.
  expect(passed).toEqual(["a", "Control", "c", "Shift"]);
});

test("a window that closes while a reply is awaited asks first", async () => {
  const asksNow = () =>
    app.page.evaluate(() => !dispatchEvent(new Event("beforeunload", { cancelable: true })));
  await open("polish");
  await app.page.locator("main textarea").fill("他没有回头看。");
  await press("开始润色");
  await expect.poll(asksNow).toBe(true);
  await press("停止");
  await expect.poll(asksNow).toBe(false);

  await open("chat");
  await pressAround("新建会话");
  await app.page.locator("textarea[aria-label=创作指令]").fill("在吗");
  await app.page.keyboard.press("Enter");
  await expect.poll(asksNow).toBe(true);
  await press("停止");
  await expect.poll(asksNow).toBe(false);
});

test("a page with unsaved text has the creator asked; only a signal doesn't wait", async () => {
  const { page, run } = app;
  const id = await page.evaluate(async (leaves) => {
    const session = await api.sessions.create();
    addEventListener("beforeunload", (event) => event.preventDefault());
    // The rename is sent at the last moment, when the page has leave to go, so the stored name
    // tells whether that came.
    addEventListener(leaves, () => api.sessions.rename(session.id, "最后的名字"));
    return session.id;
  }, PAGE_LEAVES);
  const name = () => page.evaluate(async (it) => (await api.sessions.get(it))?.title, id);
  const before = await name();
  // The engine asks only for a page that somebody has touched.
  await page.mouse.click(5, 300);

  const close = async () => {
    const question = new Promise<Dialog>((resolve) => page.once("dialog", resolve));
    // The timer lets evaluate return before the closing starts; otherwise the call could hang on
    // the open dialog.
    await page.evaluate(() => void setTimeout(() => api.window.close()));
    return question;
  };
  const question = await close();
  expect(question.type()).toBe("beforeunload");
  await question.dismiss();
  // Staying means that the leaving event hasn't been fired, so nothing was renamed.
  expect(await name()).toBe(before);

  // This question is left unanswered, and the signal has to end the core all the same.
  await close();
  const ended = new Promise((resolve) => run.core.once("close", resolve));
  run.core.kill("SIGTERM");
  // A process killed outright by the signal would give null; 0 shows that the core ended in its
  // own way.
  expect(await ended).toBe(0);
  // Without leave to go, the page would have been ended before it sent this.
  expect(readFileSync(join(app.dataRoot, "data/sessions.json"), "utf8")).toContain("最后的名字");
});

test("an engine that hangs ends with the core; a start meanwhile waits for that", async () => {
  await app.restart();
  const session = await app.page.browser().target().createCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  const engine = processInfo.find(({ type }) => type === "browser")?.id ?? 0;
  const gone = new Promise((resolve) => app.page.browser().once("disconnected", resolve));
  // SIGSTOP can't be caught or ignored, so the engine is frozen and can't answer a request to
  // quit.
  process.kill(engine, "SIGSTOP");
  const ended = app.quit();
  // Starts with the same environment before the first run has ended, so the two overlap.
  const next = spawn(process.execPath, [PROGRAM], { env: app.env });
  expect(await ended).toBe(0);
  // The lost connection shows that the frozen engine is really gone, not just left behind by the
  // core.
  await gone;

  // exitCode stays null for a process that a signal kills, so the last poll passes if the program
  // handles SIGTERM and exits by itself.
  const hasEnded = () => next.exitCode !== null;
  await connect(join(app.dataRoot, "engine"), hasEnded);
  next.kill("SIGTERM");
  await expect.poll(hasEnded).toBe(true);
});
