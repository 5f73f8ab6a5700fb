/*
 * Confronts the application with odd, damaged and unwritable files and checks what its window
 * makes of them. The first two tests go through startOn, which replaces files while the program is
 * down. The last one prepares a work and a channel, then blocks the saving of several files and
 * takes a table of forms through the same steps. What was typed must remain, and one error must be
 * shown.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { temporaryFor } from "../../src/main/base/files.ts";
import {
  oddVariants,
  WHOLE_FILES,
  WHOLE_PROJECT,
  WHOLE_SETTINGS,
  withOddEntries,
} from "../../src/main/testing/oddRecords.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

// The router is loaded here in Node, which has no location or window of this kind, so both are put
// in place first. It has to be a dynamic import, since a static one would run before these lines.
vi.stubGlobal("location", { hash: "" });
vi.stubGlobal("window", { addEventListener: () => {} });
const { PAGES } = await import("../../src/renderer/src/shell/router.ts");
vi.unstubAllGlobals();

let app: App;
const { shown, sees, open, press, type } = handsOn(() => app.page);

beforeAll(async () => {
  app = await launchApp();
});
afterAll(() => app?.close());

/** Quits, puts these files into the data root, and starts again. */
async function startOn(files: Record<string, string>): Promise<void> {
  // Files are written only while the program is down, so that no save of its own can overwrite
  // them, and the restart makes it read them.
  await app.quit();
  for (const [path, text] of Object.entries(files)) {
    // The two dots lead from the file to its folder: data/settings.json creates data.
    mkdirSync(join(app.dataRoot, path, ".."), { recursive: true });
    writeFileSync(join(app.dataRoot, path), text);
  }
  await app.restart();
}

test("every page opens on files with odd values at every place", async () => {
  const files: Record<string, unknown> = Object.fromEntries(
    Object.entries(WHOLE_FILES).map(([name, whole]) => [`data/${name}`, withOddEntries(whole)]),
  );
  // Of a record, unlike a list, there is only one: each of its fields has another oddity.
  const settings = Object.entries(WHOLE_SETTINGS).map(([name], place) => {
    // A field is turned into a record of its own to get its odd variants, and its place picks one
    // of them. With 5 variants, the field at place 7 would take the one at index 2.
    const odd = oddVariants({ [name]: "" });
    return odd[place % odd.length];
  });
  // The one-field records are merged into one. The providers come last and so replace the oddity
  // that field was given, because a list can hold many odd entries at once.
  files["data/settings.json"] = Object.assign({}, ...settings, {
    providers: withOddEntries(WHOLE_SETTINGS.providers),
  });
  // The work whose lists have odd entries becomes odd-0, the one that the walk through the pages
  // asks for. The variants follow in files of their own.
  const works = [withOddEntries(WHOLE_PROJECT), ...oddVariants(WHOLE_PROJECT)];
  works.forEach((work, place) => {
    files[`projects/odd-${place}.json`] = work;
  });
  await startOn(
    Object.fromEntries(Object.entries(files).map(([path, value]) => [path, JSON.stringify(value)])),
  );

  const faults: string[] = [];
  // Attached after the restart, to the page that is walked through. An uncaught error need not
  // leave a trace in the text of the page.
  app.page.on("pageerror", (error) => faults.push(String(error)));
  for (const page of PAGES) {
    await open(`${page}/odd-0`);
    // The text is judged only after the loading words are gone and the network has been quiet for
    // 200 ms; judged earlier, a page could pass before it met the odd data.
    await expect.poll(shown).not.toMatch(/加载中…|载入/);
    await app.page.waitForNetworkIdle({ idleTime: 200 });
    expect(await shown(), page).not.toContain("这个页面出错了");
  }
  expect(faults).toEqual([]);
});

test("what is damaged is told, and where it lies", async () => {
  // Both texts break off in the middle and don't parse. The title of the work stands before the
  // break, which is how 雾港 can still be named.
  await startOn({
    "data/settings.json": '{"theme": "light", "prov',
    "projects/half.json": '{"id": "half", "title": "雾港", "volumes": [',
  });
  await sees("settings.json");
  await open("projects");
  await sees("《雾港》打不开");
});

test("what the disk refuses stays on the screen, beside the reason", async () => {
  // Belongs to the window as it is now, and is used only up to the restart near the end.
  const { page } = app;
  const failures = () =>
    page.$$eval("[role=status] > [data-kind=error]", (toasts) =>
      toasts.map((toast) => toast.textContent),
    );
  // The channel, the mode and the work have to be saved before the disk is blocked below.
  const work = await page.evaluate(async () => {
    const channel = { id: "own", label: "旧渠道", baseUrl: "http://a.example", apiKey: "" };
    const providers = [{ ...channel, models: [], enabled: true, isCustom: true }];
    await api.settings.set({ providers });
    await api.doubao.setConfig({ mode: "cookie-api" });
    const init = { kind: "comic_drama", title: "雪落长安", premise: "", target: {} } as const;
    return (await api.projects.create(init)).id;
  });
  // The studios go on with the work that was opened last.
  await open(`scriptWriter/${work}`);
  await sees("雪落长安");
  const files = ["settings", "styles", "doubao", "doubao-tasks", "mcp"].map(
    (name) => `data/${name}.json`,
  );
  for (const file of [...files, `projects/${work}.json`]) {
    // A folder takes the name of the temporary file, so writing to it fails whatever rights the
    // test runs with.
    mkdirSync(temporaryFor(join(app.dataRoot, file)));
  }

  await page.locator("::-p-aria(切换主题)").click();
  await expect.poll(failures).toEqual([expect.stringContaining("没有写入磁盘")]);
  // After the refused save, the theme on the screen must be the one the settings report, whichever
  // that is.
  const theme = await page.evaluate(() => api.settings.get().then((settings) => settings.theme));
  expect(await page.evaluate(() => document.documentElement.dataset.theme)).toBe(theme);

  // One row for a form: the buttons that lead to it, the texts by field label, and the button that
  // saves. The last row types nothing, so only its error and its open dialog are tested.
  const forms = [
    {
      page: "settings/chat",
      opened: ["接入新渠道", "OpenAI 兼容自定义"],
      typed: { 渠道名称: "书房", "API 地址（Base URL）": "http://a.example", 手动添加模型: "m" },
      save: "保存渠道",
    },
    {
      page: "settings/chat",
      opened: ["风格圣经", "新增本地风格"],
      typed: { 风格名称: "水墨", "提示词正文（prompt）": "ink" },
      save: "保存风格",
    },
    {
      page: "settings/chat",
      opened: ["连接器（MCP）", "新增连接器"],
      typed: { 连接器名称: "书房", 启动命令: "node" },
      save: "添加连接器",
    },
    {
      page: "settings/doubao",
      opened: ["新增账号"],
      typed: { "豆包 Cookie": "a=1" },
      save: "保存账号",
    },
    {
      page: "settings/doubao",
      opened: [],
      typed: { 本地桥接地址: "http://127.0.0.1:9" },
      save: "保存地址",
    },
    {
      page: "comic",
      opened: ["STEP 2", "新增角色"],
      typed: { "角色名 *": "顾晚" },
      save: "保存角色",
    },
    {
      page: `scriptWriter/${work}/shots`,
      opened: ["出片 0"],
      typed: { 提示词: "雨夜的灯塔" },
      save: "生成（豆包免费）",
    },
    { page: "settings/chat", opened: ["删除渠道 旧渠道"], typed: {}, save: "删除" },
  ];
  const dialogs = () => page.$$eval("[role=dialog]", (all) => all.length);
  for (const { page: address, opened, typed, save } of forms) {
    // Several rows in a row have the same address. The way through home makes the page change each
    // time.
    await open("home");
    await open(address);
    for (const name of opened) await press(name);
    for (const [label, text] of Object.entries(typed)) await type(label, text);
    // The error of the row before must be gone, or it would pass for the one expected next.
    await expect.poll(failures).toEqual([]);
    const before = await dialogs();
    await press(save);
    await expect
      .poll(failures, { message: save })
      .toEqual([expect.stringContaining("没有写入磁盘")]);
    // Counting waits until the work is done, since a dialog that closes late would otherwise be
    // counted as still open.
    await page.waitForSelector("[aria-busy=true]", { hidden: true });
    expect(await dialogs(), save).toBe(before);
    const fields = ":is(main, [role=dialog]) :is(input, textarea)";
    const values = await page.$$eval(fields, (all) =>
      all.map((field) => (field as HTMLInputElement).value),
    );
    expect(values, save).toEqual(expect.arrayContaining(Object.values(typed)));
    // An open dialog would lie over the page of the next row.
    if (await page.$("[role=dialog]")) await press("取消");
  }
  await sees("旧渠道");

  // There is no video task that would have the prompt.
  await app.restart();
  await open(`scriptWriter/${work}/shots`);
  await press("出片 0");
  // Asks app.page anew, because the page constant is that of the window before the restart.
  await expect
    .poll(() => app.page.$eval("main textarea", (field) => field.value))
    .toBe("雨夜的灯塔");
}, 120_000);
