/*
 * Runs the real program with its window and checks how it starts, crashes, restarts and ends. The
 * tests share one app and one data folder and count on the order in which they stand: the crash
 * test expects the single work that the test before it created, and a test that quits the program
 * leaves the restart to a later step. Calls to `api` are evaluated inside the page, so their
 * answers show that page and core still reach each other.
 */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { readdirSync, rmSync, symlinkSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { engineArguments } from "../../src/main/platform/browser/engineSwitches.ts";
import { type App, launchApp, PROGRAM } from "./launch.ts";
import { connect, forgetPort } from "./observe.ts";

let app: App;
beforeAll(async () => {
  app = await launchApp();
});
afterAll(() => app?.close());

test("a second start on the same data says so and ends", () => {
  const env = { ...process.env, INKWREN_DATA_DIR: app.dataRoot };
  // Returns only when the second program has ended, so its output is complete by the next line.
  const second = spawnSync(process.execPath, [PROGRAM], { env, encoding: "utf8" });
  expect(second.stdout).toContain("砚羽已经在运行");
  for (const folder of ["", "data", "projects", "engine"]) {
    expect(readdirSync(join(app.dataRoot, folder)).join()).not.toContain("writable");
  }
});

test("a long text reaches the page whole, each time and after a restart", async () => {
  // 17 characters a thousand times over: 17,000 characters, or 51,000 bytes in UTF-8.
  const premise = "夜色漫过海面，守灯人又添了一勺油。".repeat(1000);
  const created = await app.page.evaluate(
    (text) => api.projects.create({ kind: "novel", title: "长夜灯火", premise: text, target: {} }),
    premise,
  );
  const read = () => app.page.evaluate((id) => api.projects.get(id), created.id);
  expect(created.premise).toBe(premise);
  expect(await read()).toEqual(created);
  await app.restart();
  expect(await read()).toEqual(created);
});

test("a page that crashes comes back and reaches the core", async () => {
  const session = await app.page.createCDPSession();
  // Listened for before the crash is asked for, or the event could pass unnoticed. The command may
  // fail together with its page, so its rejection is swallowed.
  const crashed = new Promise((resolve) => session.once("Inspector.targetCrashed", resolve));
  session.send("Page.crash").catch(() => {});
  const expression = "api.projects.list().then((projects) => projects.length)";
  // While the page is down the evaluation fails and this gives undefined, so the poll below just
  // asks again.
  const projects = async () => {
    const answer = session.send("Runtime.evaluate", { expression, awaitPromise: true });
    return (await answer.catch(() => null))?.result.value;
  };
  await crashed;
  await expect.poll(projects).toBe(1);
});

test("quitting in order ends with 0", async () => {
  expect(await app.quit()).toBe(0);
});

test("the engine's lock from a host that was renamed since doesn't keep the window away", async () => {
  await app.quit();
  const lock = join(app.dataRoot, "engine", "SingletonLock");
  rmSync(lock, { force: true });
  // Chromium's lock is a symbolic link that names a host and a process id. The id here belongs to
  // this living test process, so only the foreign host name tells that the lock is stale.
  symlinkSync(`renamed-${hostname()}-${process.pid}`, lock);
  await app.restart();
});

test("a window left over from another run is named", async () => {
  await app.quit();
  const profile = join(app.dataRoot, "engine");
  forgetPort(profile);
  const args = engineArguments(process.platform, process.getuid?.() === 0, profile, "about:blank");
  const env = app.env;
  // Started here without a core, on the same profile, so that the program meets a window that
  // isn't its own.
  const left = spawn(env.INKWREN_BROWSER ?? "", args.slice(1), { env, stdio: "ignore" });
  const browser = await connect(profile, () => left.exitCode !== null);
  const { status, stderr } = spawnSync(process.execPath, [PROGRAM], { env, encoding: "utf8" });
  expect(stderr).toContain("请先关闭已经打开的砚羽窗口");
  expect(status).toBe(1);
  await browser.close();
});

test("neither half outlives the other", async () => {
  await app.restart();
  await app.page.evaluate(() => api.settings.set({ theme: "light" }));
  // The theme has just been set when the browser is crashed; after the restart it must still be
  // there.
  const closed = once(app.run.core, "close");
  const session = await app.page.browser().target().createCDPSession();
  session.send("Browser.crash").catch(() => {});
  await closed;

  await app.restart();
  expect((await app.page.evaluate(() => api.settings.get())).theme).toBe("light");
  const gone = new Promise((resolve) => app.page.browser().once("disconnected", resolve));
  // SIGKILL gives the core no chance to close the browser, which therefore has to end without
  // being told.
  app.run.core.kill("SIGKILL");
  await gone;
});
