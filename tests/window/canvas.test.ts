import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { ElementHandle } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply, MockRequest } from "../../src/main/selfcheck/mockLlm.ts";
import type { CanvasDoc } from "../../src/shared/types/canvas.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/** Holds the pictures to upload and takes the exported files. */
const desk = mkdtempSync(join(tmpdir(), "砚羽 画布-"));
const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180"><rect width="320" height="180" fill="#5c4aa0"/></svg>`;

/** The assistant makes a node and links it, or takes one away when it is told to. */
const makesNode = [
  { name: "create_node", args: { type: "storyboard", title: "雨夜灯塔", content: "灯灭了" } },
  { name: "add_edge", args: { from: "雨夜灯塔", to: "结尾钩子" } },
];
const deletesNode = [{ name: "delete_node", args: { nodeId: "渡口5" } }];
let allowDeletion = () => {};
const isAllowed = new Promise<void>((resolve) => {
  allowDeletion = resolve;
});

async function answer({ messages }: MockRequest): Promise<MockReply> {
  const isDeletion = messages.at(-1)?.content.includes("删掉");
  if (isDeletion) await isAllowed;
  return { calls: isDeletion ? deletesNode : makesNode, text: "好了。" };
}

const STAGE = "section[aria-label=画布]";

let app: App;
let projectId = "";
const { press, sees } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ model: { reply: answer } });
  projectId = await app.page.evaluate(async () => {
    const fields = { kind: "novel", title: "长夜灯塔", premise: "" } as const;
    const target = { volumes: 1, chaptersPerVolume: 2 };
    return (await api.projects.create({ ...fields, target })).id;
  });
  await openCanvas();
});
afterAll(async () => {
  await app?.close();
  rmSync(desk, { recursive: true, force: true });
});

async function openCanvas(): Promise<void> {
  await app.page.evaluate((id) => {
    location.hash = `#/canvas/${id}`;
  }, projectId);
  await app.page.waitForSelector("[data-node-id]");
}

const textOf = (selector: string) => app.page.$eval(selector, (element) => element.textContent);
const choose = (item: string) =>
  app.page
    .locator(`::-p-xpath(//*[starts-with(@role, "menuitem")][contains(., "${item}")])`)
    .click();
const card = (name: string) => `[data-node-id][aria-label="${name}"]`;
const stored = () =>
  app.page.evaluate(
    async (id) => (await api.projects.get(id))?.canvas ?? { nodes: [], edges: [] },
    projectId,
  ) as Promise<CanvasDoc>;

interface Place {
  x: number;
  y: number;
}

/** A point of the element, from its corner (0, 0) to the opposite one (1, 1). */
async function placeOn(selector: string, right = 0.5, down = 0.5): Promise<Place> {
  const element = (await app.page.waitForSelector(selector)) as ElementHandle;
  const { x = 0, y = 0, width = 0, height = 0 } = (await element.boundingBox()) ?? {};
  return { x: x + width * right, y: y + height * down };
}

async function drag(from: Place, to: Place): Promise<void> {
  const { mouse } = app.page;
  await mouse.move(from.x, from.y);
  await mouse.down();
  await mouse.move(to.x, to.y, { steps: 4 });
  await mouse.up();
}

async function link(from: string, to: string): Promise<void> {
  const { x, y } = await placeOn(card(from), 0.5, 0.1);
  await app.page.mouse.move(x, y);
  await drag(await placeOn(`${card(from)} [data-port=out]`), await placeOn(card(to)));
}

test("the view follows pointer, wheel, map and keys", async () => {
  const { page } = app;
  await sees("画布与 Agent/长夜灯塔");
  const first = card("章节：第1章");
  const ground = await placeOn(STAGE, 0.2, 0.8);
  const start = await placeOn(first);
  await drag(ground, { x: ground.x + 60, y: ground.y - 40 });
  const panned = await placeOn(first);
  expect(panned).toEqual({ x: start.x + 60, y: start.y - 40 });

  await page.mouse.move(panned.x, panned.y);
  await page.mouse.wheel({ deltaY: -200 });
  await expect.poll(() => textOf("[aria-label=缩放控制]")).toBe("169%");
  // Under the pointer a card stands a little higher.
  const zoomed = await placeOn(first);
  expect(Math.hypot(zoomed.x - panned.x, zoomed.y - panned.y)).toBeLessThan(3);

  await page.click("[title^=mini] canvas");
  await expect.poll(async () => (await placeOn(first)).x).not.toBeCloseTo(zoomed.x, 0);
  await page.keyboard.down("Control");
  await page.keyboard.press("0");
  await page.keyboard.up("Control");
  await expect.poll(async () => (await placeOn(first)).x).toBeCloseTo(start.x, 0);
});

test("nodes are made, written and linked", async () => {
  const { page } = app;
  await press("新建节点");
  await choose("自由文本");
  await sees("已新建文本节点");
  await page.click(card("文本：新建文本"), { count: 2 });
  await page.locator("[role=dialog] input").fill("结尾钩子");
  // What scrolls over the stage keeps the wheel.
  const zoom = await textOf("[aria-label=缩放控制]");
  await page.hover("[role=dialog] textarea");
  await page.mouse.wheel({ deltaY: 200 });
  expect(await textOf("[aria-label=缩放控制]")).toBe(zoom);
  await page.keyboard.press("Escape");
  await page.waitForSelector("[aria-label^=文本设置]");
  await page.keyboard.press("Escape");
  await page.waitForSelector("[aria-label^=文本设置]", { hidden: true });

  const ground = await placeOn(STAGE, 0.7, 0.15);
  await page.mouse.click(ground.x, ground.y, { button: "right" });
  await choose("在此新建");
  await choose("图片");
  await sees("已新建图片节点");
  // A right press beside a menu closes it and opens no other.
  await page.click(card("图片：新建图片"), { button: "right" });
  await choose("折叠节点");
  await page.click(card("图片：新建图片"), { button: "right" });
  await page.mouse.click(ground.x, ground.y, { button: "right" });
  expect(await page.$("[role=menu]")).toBe(null);

  await press("适应画布");
  await link("图片：新建图片", "文本：结尾钩子");
  await sees("已建立引用关联");
  await link("图片：新建图片", "文本：结尾钩子");
  await sees("连线已存在或不可连接");
  await expect.poll(async () => (await stored()).edges).toMatchObject([{ label: "引用" }]);
  expect((await stored()).nodes.slice(-2)).toMatchObject([
    { type: "text", data: { title: "结尾钩子" } },
    { type: "image", collapsed: true },
  ]);
});

test("keys are the canvas's after a press on it, and a button's when they lead there", async () => {
  const { page } = app;
  const image = card("图片：新建图片");
  await page.click(image);
  await page.locator("textarea[aria-label=媒体生成提示词]").fill("雨夜的灯塔");
  await page.click(image);
  await page.keyboard.press("Backspace");
  expect(await page.$eval("textarea", (box) => box.value)).toBe("雨夜的灯塔");

  const start = await placeOn(image);
  await page.keyboard.down("Space");
  await drag(start, { x: start.x + 50, y: start.y });
  await page.keyboard.up("Space");
  expect((await placeOn(image)).x).toBeCloseTo(start.x + 50, 0);

  await page.focus("[aria-label=隐藏结构连线]");
  await page.keyboard.press("Space");
  await page.waitForSelector("[aria-label=显示结构连线][aria-pressed=false]");
  await page.keyboard.press("Space");
});

test("five pictures go into the selected node and four new ones", async () => {
  const { page } = app;
  const pictures = [1, 2, 3, 4, 5].map((n) => join(desk, `渡口${n}.svg`));
  for (const path of pictures) writeFileSync(path, PICTURE);
  await page.click(card("图片：新建图片"));
  const picker = (await page.$("input[type=file][multiple]")) as ElementHandle<HTMLInputElement>;
  await picker.uploadFile(...pictures);
  await sees("已上传 5 个文件");
  await expect
    .poll(async () =>
      (await stored()).nodes.flatMap(({ type, data }) => (type === "image" ? data?.title : [])),
    )
    .toEqual(["渡口1", "渡口2", "渡口3", "渡口4", "渡口5"]);
});

test("the assistant changes the canvas, and its turn can be taken back", async () => {
  await press("适应画布");
  await press("画布助手");
  await app.page.locator("aside[aria-label=画布助手] textarea").fill("补一张分镜");
  await app.page.keyboard.press("Enter");
  await sees("已执行 2 个画布操作");
  await app.page.waitForSelector(card("分镜：雨夜灯塔"));
  await app.screenshot("canvas");
  await press("撤销本轮");
  await app.page.waitForSelector(card("分镜：雨夜灯塔"), { hidden: true });
});

test("details close with their node, and another's settings open", async () => {
  const { page } = app;
  await press("适应画布");
  await page.locator("aside[aria-label=画布助手] textarea").fill("删掉渡口5");
  await page.keyboard.press("Enter");
  await page.click(card("图片：渡口5"), { count: 2 });
  await page.waitForSelector("[role=dialog][aria-modal]");
  allowDeletion();
  await page.waitForSelector("[role=dialog][aria-modal]", { hidden: true });
  await page.click(card("图片：渡口4"));
  await page.waitForSelector("[aria-label=图片设置：渡口4]");
  // The model in use is none for pictures.
  expect(await textOf("[aria-label=图片设置：渡口4]")).toContain("选择图片模型");
});

test("the canvas goes out as a picture and a layout, and stands as it stood after a restart", async () => {
  const { page } = app;
  const session = await page.createCDPSession();
  await session.send("Browser.setDownloadBehavior", { behavior: "allow", downloadPath: desk });
  for (const kind of ["PNG", "JSON"]) {
    await press("导出画布");
    await choose(`导出 ${kind}`);
  }
  const layout = join(desk, "长夜灯塔-创作画布.json");
  await expect
    .poll(() => existsSync(layout) && existsSync(layout.replace("json", "png")))
    .toBe(true);
  expect(JSON.parse(readFileSync(layout, "utf8")).stats).toMatchObject({ free: 5 });
  expect(readFileSync(layout.replace("json", "png")).subarray(1, 4).toString()).toBe("PNG");

  await press("适应画布");
  const text = card("文本：结尾钩子");
  const from = await placeOn(text, 0.5, 0.1);
  await drag(from, { x: from.x - 30, y: from.y + 90 });
  await press("关闭画布助手");
  const places = () =>
    app.page.$$eval("[data-node-id]", (all) =>
      all.map((one) => [one.ariaLabel, (one as HTMLElement).style.transform]),
    );
  // Cards come frame by frame.
  const all = (await stored()).nodes.length;
  await expect.poll(async () => (await places()).length).toBe(all);
  const before = await places();
  // The last change waits to be saved: closing the window sends it.
  await app.restart();
  await openCanvas();
  await expect.poll(places).toEqual(before);
});
