import { writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { join } from "node:path";
import type { Dialog } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type LocalServer, startLocalServer } from "../../src/main/selfcheck/localServer.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

const browser = systemBrowser();

let bridge: LocalServer;
/** The order that the bridge hasn't carried out yet. */
let ordered: ServerResponse | undefined;
let app: App;
let projectId: string;
const { press, sees, open, type } = handsOn(() => app.page);
beforeAll(async () => {
  bridge = await startLocalServer((_, response) => {
    ordered = response;
  });
  app = await launchApp({ env: browser.env });
  projectId = await app.page.evaluate(async (bridgeBaseUrl) => {
    await api.doubao.setConfig({ mode: "cookie-api", bridgeBaseUrl });
    const init = { kind: "short_drama", title: "雨夜归人", premise: "", target: {} } as const;
    return (await api.projects.create(init)).id;
  }, bridge.origin);
});
afterAll(async () => {
  await app?.close();
  await bridge?.close();
  browser.remove();
});

test("a video stands in the list while it is made, and a window that is closed then asks", async () => {
  await open(`scriptWriter/${projectId}/shots`);
  await press("出片 0");
  await type("提示词", "雨夜的灯塔");
  await press("生成（豆包免费）");
  await expect.poll(() => ordered).toBeDefined();
  await sees("共 1 · 完成 0");
  const question = new Promise<Dialog>((resolve) => app.page.once("dialog", resolve));
  await app.page.evaluate(() => void setTimeout(() => api.window.close()));
  await (await question).dismiss();
  const video = Buffer.from("a film").toString("base64");
  ordered?.end(JSON.stringify({ url: `data:video/mp4;base64,${video}` }));
  await sees("视频已生成");
  await sees(join(app.dataRoot, "data", "videos"));
});

test("a video that is made by hand is awaited in the task records, whatever bridge there is", async () => {
  ordered = undefined;
  await open("settings/doubao");
  await type("豆包提示词", "雾里的船");
  await press("复制提示词并打开豆包");
  await sees("提示词已复制到剪贴板");
  await press("查看任务记录");
  await press("回填视频链接");
  await app.page.keyboard.type("https://v.example/船");
  await app.page.keyboard.press("Enter");
  await sees("打开视频");
  expect(ordered).toBeUndefined();
});

/** A minute of silence: far more than the window gets at once. */
function recording(): Buffer {
  const size = 60 * 96_000;
  const head = Buffer.alloc(44);
  head.write("RIFF");
  head.write("WAVEfmt ", 8);
  head.write("data", 36);
  head.writeUInt32LE(size + 36, 4);
  head.writeUInt32LE(16, 16);
  head.writeUInt32LE(0x10001, 20); // One channel of plain samples,
  head.writeUInt32LE(48_000, 24); // so many a second
  head.writeUInt32LE(96_000, 28);
  head.writeUInt32LE(0x100002, 32); // of two bytes each.
  head.writeUInt32LE(size, 40);
  return Buffer.concat([head, Buffer.alloc(size)]);
}

test("a large file on this computer plays from its middle", async () => {
  const file = join(app.dataRoot, "海.wav");
  writeFileSync(file, recording());
  await open(`canvas/${projectId}`);
  await press("新建节点");
  await app.page.locator('::-p-xpath(//*[@role="menuitem"][contains(., "视频")])').click();
  await press("打开详情");
  await type("媒体链接", file);
  // Each beginning of the path has had a player of its own.
  await app.page.waitForFunction(() => document.querySelector("video")?.duration);
  const place = await app.page.$eval("main video", async (video) => {
    video.currentTime = video.duration / 2;
    await new Promise((found) => video.addEventListener("seeked", found));
    return video.currentTime;
  });
  expect(place).toBe(30);
});
