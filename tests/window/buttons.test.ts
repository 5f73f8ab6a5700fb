import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/** Of each record there are three, and the one in the middle is meant: a mix-up shows. */
const NAMES = ["灯一", "灯二", "灯三"];

let app: App;
const { press, sees, open } = handsOn(() => app.page);

beforeAll(async () => {
  const channel = { baseUrl: "http://a.example", apiKey: "", models: [], isCustom: true };
  const providers = NAMES.map((label, at) => ({
    ...{ ...channel, id: `image-${at}`, label, enabled: true },
  }));
  app = await launchApp({ settings: { providers } });
  for (const [at, title] of NAMES.entries()) {
    const chapters = NAMES.map((name) => ({
      id: name,
      title: name,
      scenes: [{ id: `scene-${name}`, title: name, characterIds: ["keeper"] }],
    }));
    const work = {
      ...{ id: `work-${at + 1}`, kind: "comic_drama", title, volumes: [{ id: "v", chapters }] },
      characters: [{ id: "keeper", name: "守灯人" }, ...NAMES.map((name) => ({ id: name, name }))],
      docs: NAMES.map((name) => ({ id: name, title: name })),
      updatedAt: `2026-01-0${at + 1}T00:00:00.000Z`,
    };
    writeFileSync(join(app.dataRoot, `projects/${work.id}.json`), JSON.stringify(work));
  }
  await app.page.evaluate(async (names) => {
    const style = { kind: "style-bible", genre: "", updatedAt: "", source: "local" } as const;
    for (const name of names) {
      await api.doubao.generate({ prompt: name });
      await api.doubao.addAccount({ name, cookie: name });
      await api.publish.save({ title: name });
      await api.mcp.add({ name, command: "node" });
      await api.styles.saveLocal({ ...style, id: name, name, description: "", prompt: name });
    }
    const output = { kind: "promo", createdAt: "", content: "灯" };
    const outputs = names.map((title) => ({ ...output, id: title, title }));
    localStorage.setItem("iw.productOutputs", JSON.stringify(outputs));
  }, NAMES);
});
afterAll(() => app?.close());

/** Where a button leads from a page of the second work. The studios go on with the one opened last. */
const WAYS: [from: string, presses: string[], to: string][] = [
  ["projects", ["灯二"], "workbench/work-2"],
  ["home", ["灯二"], "workbench/work-2"],
  ["tasks", ["作品", "灯二"], "workbench/work-2"],
  ["scriptWriter/work-2", ["剪映小助手"], "capcut/work-2"],
  ["scriptWriter/work-2", ["画布"], "canvas/work-2"],
  ["capcut/work-2", ["剧本编剧"], "scriptWriter/work-2"],
  ["comic", ["打开画布"], "canvas/work-2"],
  ["comic", ["开始创作"], "scriptWriter/work-2/parse"],
  ["canvas/work-2", ["返回工坊"], "workbench/work-2"],
  ["workbench/work-2", ["场镜", "灯二", "在章节编辑中打开"], "workbench/work-2/灯二"],
];

const address = () => app.page.evaluate(() => decodeURIComponent(location.hash.slice(2)));

test("a button opens the page of its own work", async () => {
  for (const [from, presses, to] of WAYS) {
    await open(from);
    for (const name of presses) await press(name);
    await expect.poll(address, { message: `${from} ${presses}` }).toBe(to);
  }
});

test("a scene's sheet names who is there and leads to its episode", async () => {
  const { page } = app;
  await open("canvas/work-2");
  await (await page.waitForSelector('[aria-label="场：灯二"]'))?.focus();
  for (const _ of ["select", "open"]) await page.keyboard.press("Enter");
  await sees("出场角色守灯人");
  await press("在工坊中打开");
  await expect.poll(address).toBe("workbench/work-2/灯二");
});

/** Where the second of three records is deleted, how that is confirmed, and what holds those that are left. */
const REMOVALS: [place: string, opens: string[], confirm: string, left: () => unknown][] = [
  ["scriptWriter/work-1/shots", ["出片 0"], "", () => api.doubao.tasks()],
  ["comic", ["STEP 2"], "确认删除", async () => (await api.projects.get("work-1"))?.characters],
  ["docs/work-1", [], "确认删除", async () => (await api.projects.get("work-1"))?.docs],
  ["media", [], "确认删除", () => api.publish.drafts()],
  ["product", [], "删除", () => localStorage.getItem("iw.productOutputs")],
  ["settings/image", [], "删除", () => api.settings.get()],
  ["settings/doubao", [], "删除", () => api.doubao.accounts()],
  ["settings/chat", ["连接器（MCP）"], "删除", () => api.mcp.list()],
  ["settings/chat", ["风格圣经"], "删除", () => api.styles.catalog()],
  ["projects", [], "永久删除", () => api.projects.list()],
];

test("a button deletes the record that it stands beside", async () => {
  const { page } = app;
  const record = 'ancestor::*[contains(., "灯")][1]';
  const deletes = 'starts-with(@aria-label, "删除") or normalize-space(.)="删除"';
  const button = `//button[${deletes}][${record}[contains(., "灯二")]]`;
  for (const [place, opens, confirm, left] of REMOVALS) {
    await open("home");
    await open(place);
    for (const name of opens) await press(name);
    await page.locator(`::-p-xpath(${button}/${record})`).hover();
    await page.locator(`::-p-xpath(${button})`).click();
    if (confirm) await press(confirm);
    const names = async () =>
      new Set(JSON.stringify(await page.evaluate(left)).match(/灯[一二三]/g));
    await expect.poll(names, { message: place }).toEqual(new Set(["灯一", "灯三"]));
  }
});

test("the address of a finished video goes only when the creator agrees", async () => {
  const { page } = app;
  const tasks = () => page.evaluate(async () => (await api.doubao.tasks()).length);
  const before = await tasks();
  await page.evaluate(async () => {
    const { id } = await api.doubao.generate({ prompt: "灯四" });
    await api.doubao.updateTask(id, { status: "done", videoUrl: "https://lamp.example/4.mp4" });
  });
  await open("scriptWriter/work-1/shots");
  await press("出片 0");
  await press("删除任务");
  await sees("删除后就不能再从这里打开它");
  expect(await tasks()).toBe(before + 1);
  await press("删除");
  await expect.poll(tasks).toBe(before);
});
