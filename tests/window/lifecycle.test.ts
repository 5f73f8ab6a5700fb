import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type App, launchApp, PROGRAM } from "./launch.ts";

let app: App;
beforeAll(async () => {
  app = await launchApp();
});
afterAll(() => app?.close());

const createProject = (title: string) =>
  app.page.evaluate(
    (name) => api.projects.create({ kind: "novel", title: name, premise: "", target: {} }),
    title,
  );
const titles = async () =>
  (await app.page.evaluate(() => api.projects.list())).map(({ title }) => title);

test("a second start on the same data says so and ends", () => {
  const env = { ...process.env, INKWREN_DATA_DIR: app.dataRoot };
  const second = spawnSync(process.execPath, [PROGRAM], { env, encoding: "utf8" });
  expect(second.stdout).toContain("砚羽已经在运行");
});

test("what was made is there after a restart, and quitting ends with 0", async () => {
  await createProject("长夜灯火");
  await app.restart();
  expect(await titles()).toEqual(["长夜灯火"]);
  expect(await app.quit()).toBe(0);
});

test("neither half outlives the other", async () => {
  await app.restart();
  await app.page.evaluate(() => api.settings.set({ theme: "light" }));
  const closed = once(app.run.core, "close");
  const session = await app.page.browser().target().createCDPSession();
  session.send("Browser.crash").catch(() => {});
  await closed;

  await app.restart();
  expect((await app.page.evaluate(() => api.settings.get())).theme).toBe("light");
  const gone = new Promise((resolve) => app.page.browser().once("disconnected", resolve));
  app.run.core.kill("SIGKILL");
  await gone;
});
