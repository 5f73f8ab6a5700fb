/*
 * Clicks through choices made by tiles and buttons, and compares them with what the app's API then
 * returns instead of with what the window shows. One test runs from the settings through a new
 * work to a film task, using the work it has just created for the last step.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

const channel = (id: string, ...models: string[]) => ({
  ...{ id, label: id, baseUrl: "http://a.example/v1", apiKey: "", models },
  ...{ enabled: true, isCustom: true },
});

const browser = systemBrowser();
let app: App;
const { press, sees, open, type } = handsOn(() => app.page);
beforeAll(async () => {
  const providers = [channel("image-1", "old"), channel("image-2", "old")];
  app = await launchApp({ env: browser.env, settings: { providers } });
});
afterAll(async () => {
  await app?.close();
  browser.remove();
});

test("what is chosen is what is stored", async () => {
  const { page } = app;
  const settings = () => page.evaluate(() => api.settings.get());
  await open("settings/image");
  await press("编辑");
  await press("flux-pro");
  await press("保存通道");
  await sees("生图通道「image-1」已更新");
  // The chosen model replaces the old one instead of joining it, and the second channel stays as
  // it was.
  const providers = [channel("image-1", "flux-pro"), channel("image-2", "old")];
  expect((await settings()).providers).toEqual(providers);

  await press("AI 对话");
  for (const [tile, theme] of Object.entries({ 浅色: "light", 深色: "dark" })) {
    await press(tile);
    await expect.poll(settings).toMatchObject({ theme });
  }

  await open("projects");
  await press("新建作品");
  await press("下一步");
  await type("作品标题", "潮信");
  await type("一句话设定", "守灯人之子");
  for (const [name, number] of Object.entries({ 卷数: "3", 每卷章数: "7" })) {
    // Three clicks select what the field holds, so typing replaces it. With one click, a 3 typed
    // behind a 1 would give 13.
    await page.locator(`::-p-aria(${name})`).click({ count: 3 });
    await page.keyboard.type(number);
  }
  await press("下一步");
  await press("确认创建");
  await sees("《潮信》已创建");
  const [brief] = await page.evaluate(() => api.projects.list());
  // The list serves to find the id; the target is read from the whole work.
  const work = await page.evaluate((id) => api.projects.get(id), brief?.id ?? "");
  expect(work?.target).toMatchObject({ volumes: 3, chaptersPerVolume: 7 });

  await open(`scriptWriter/${work?.id}/shots`);
  await press("出片 0");
  await type("提示词", "雨夜的灯塔");
  await press("9:16");
  await press("生成（豆包免费）");
  const films = () => page.evaluate(() => api.doubao.tasks());
  // Polled, because the task may be stored a little after the click.
  await expect.poll(films).toMatchObject([{ ratio: "9:16" }]);
});
