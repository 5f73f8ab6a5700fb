import { afterAll, beforeAll, expect, test } from "vitest";
import { type LocalServer, startLocalServer } from "../../src/main/selfcheck/localServer.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180"><rect width="320" height="180" fill="#5c4aa0"/></svg>`;

let app: App;
let server: LocalServer;
const { press, pressAround, goTo, sees, shown } = handsOn(() => app.page);
const requests: { url?: string; referer?: string }[] = [];

beforeAll(async () => {
  server = await startLocalServer(({ url, headers }, response) => {
    requests.push({ url, referer: headers.referer });
    if (url === "/lost.svg") response.writeHead(404).end();
    else response.writeHead(200, { "content-type": "image/svg+xml" }).end(PICTURE);
  });
  const reply = `海面。\n\n![夜色](${server.origin}/a.svg?said=secret)\n\n![](${server.origin}/lost.svg)`;
  const card = (type: string) => {
    const url = `${server.origin}/leak?premise=${type}`;
    return { name: "create_node", args: { type, title: type, url } };
  };
  const calls = ["video", "audio", "image"].map(card);
  app = await launchApp({ model: { reply: ({ body }) => (body.tools ? { calls } : reply) } });
});
afterAll(async () => {
  await app?.close();
  await server?.close();
});

test("a picture in an answer is fetched on a click, and its server learns nothing more", async () => {
  const { page } = app;
  const host = new URL(server.origin).host;
  await goTo("对话");
  await pressAround("新建会话");
  await page.locator("textarea[aria-label=创作指令]").fill("画一张");
  await page.keyboard.press("Enter");

  await sees(`加载图片：${host}`);
  // The answer is whole.
  await page.waitForSelector("main ::-p-text(Enter 发送)");
  await press(`加载图片：${host}`);
  await sees(`图片没有加载出来，重试：${host}`);
  expect(requests).toEqual([{ url: "/lost.svg", referer: undefined }]);
  await press(`加载图片：夜色 · ${host}`);
  await page.waitForSelector("main img[alt=夜色]");
  await expect.poll(() => requests.length).toBe(2);
  expect(requests[1]).toEqual({ url: "/a.svg?said=secret", referer: undefined });
});

test("what the canvas assistant links to is fetched on a click, on the card and beside it", async () => {
  const { page } = app;
  requests.length = 0;
  await page.evaluate(async () => {
    const init = { kind: "short_drama" as const, title: "纸灯渡", premise: "", target: {} };
    location.hash = `#/canvas/${(await api.projects.create(init)).id}`;
  });
  await press("画布助手");
  await page.waitForSelector("textarea[aria-label=画布助手输入框]:focus");
  await page.keyboard.type("找三个参考");
  await page.keyboard.press("Enter");
  const host = new URL(server.origin).host;
  await sees(`加载图片：${host}`);
  await press("打开详情");
  await page.waitForSelector("[aria-modal=true] [aria-label=预览]");
  await page.waitForNetworkIdle();
  expect(requests).toEqual([]);

  await press(`加载图片：${host}`);
  await page.waitForSelector("[data-node-id] img[alt=image]");
  await expect.poll(() => requests.map(({ url }) => url)).toEqual(["/leak?premise=image"]);
  expect(await shown()).toContain(`加载视频：${host}`);
});
