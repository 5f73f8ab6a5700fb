import { afterAll, beforeAll, expect, test } from "vitest";
import { type LocalServer, startLocalServer } from "../../src/main/selfcheck/localServer.ts";
import { type App, launchApp } from "./launch.ts";

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180"><rect width="320" height="180" fill="#5c4aa0"/></svg>`;

let app: App;
let server: LocalServer;
const requests: { url?: string; referer?: string }[] = [];

beforeAll(async () => {
  server = await startLocalServer(({ url, headers }, response) => {
    requests.push({ url, referer: headers.referer });
    if (url === "/lost.svg") response.writeHead(404).end();
    else response.writeHead(200, { "content-type": "image/svg+xml" }).end(PICTURE);
  });
  const reply = `海面。\n\n![夜色](${server.origin}/a.svg?said=secret)\n\n![](${server.origin}/lost.svg)`;
  app = await launchApp({ model: { reply: () => reply } });
});
afterAll(async () => {
  await app?.close();
  await server?.close();
});

test("a picture in an answer is fetched on a click, and its server learns nothing more", async () => {
  const { page } = app;
  const host = new URL(server.origin).host;
  const button = (name: string) => page.locator(`::-p-aria([name="${name}"][role="button"])`);
  await page.locator("nav ::-p-text(对话)").click();
  await button("新建会话").click();
  await page.locator("textarea[aria-label=创作指令]").fill("画一张");
  await page.keyboard.press("Enter");

  await button(`加载图片：${host}`).click();
  await button(`图片没有加载出来，重试：${host}`).wait();
  expect(requests).toEqual([{ url: "/lost.svg", referer: undefined }]);
  await button(`加载图片：夜色 · ${host}`).click();
  await page.waitForSelector("main img[alt=夜色]");
  await expect.poll(() => requests.length).toBe(2);
  expect(requests[1]).toEqual({ url: "/a.svg?said=secret", referer: undefined });
});
