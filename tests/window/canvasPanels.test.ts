import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { CanvasNode } from "../../src/shared/types/canvas.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const IDEAS = ["雨声", "灯影", "船歌"].map((title, place) => ({
  name: "create_node",
  args: { type: "text", title, x: place * 340, y: -400 },
}));

const PIXEL = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=",
  "base64",
);

let app: App;
let projectId: string;

const { press, open } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({
    model: {
      reply: ({ body }) => (body.tools ? { text: "写了三个点子。", calls: IDEAS } : undefined),
    },
  });
});
afterAll(() => app?.close());

beforeEach(async () => {
  projectId = await app.page.evaluate(async () => {
    const init = { kind: "short_drama" as const, title: "纸灯渡", premise: "", target: {} };
    const { id } = await api.projects.create(init);
    location.hash = `#/canvas/${id}`;
    return id;
  });
  await app.page.waitForSelector("[data-node-id]");
});

/** The creator's own cards as they are stored. */
const storedNodes = async () => {
  const canvas = await app.page.evaluate(
    async (id) => (await api.projects.get(id))?.canvas,
    projectId,
  );
  return (canvas?.nodes ?? []).filter(({ data }: CanvasNode) => data);
};
const titles = async () => (await storedNodes()).map(({ data }) => data?.title);

async function addNode(label: string): Promise<void> {
  await press("新建节点");
  await app.page.locator(`::-p-xpath(//*[@role="menuitem"][contains(., "${label}")])`).click();
}

test("the assistant's ideas come at once and go at once, and typed text doesn't go unasked", async () => {
  const { page } = app;
  await press("画布助手");
  await page.waitForSelector("textarea[aria-label=画布助手输入框]:focus");
  await page.keyboard.type("给我三个点子");
  await page.keyboard.press("Enter");
  await expect.poll(titles).toEqual(["雨声", "灯影", "船歌"]);

  await press("打开详情");
  await page.locator("[aria-modal=true] textarea").click();
  await page.keyboard.type("桨声里有人哼歌。");
  await page.keyboard.press("Escape");
  await press("撤销本轮");
  await press("取消");
  await expect.poll(async () => (await storedNodes())[2]?.data?.content).toBe("桨声里有人哼歌。");
  await press("撤销本轮");
  await press("仍要撤销");
  await expect.poll(titles).toEqual([]);
  await press("关闭画布助手");
});

test("a storyboard is described word by word, and set beside its card", async () => {
  const { page } = app;
  await addNode("分镜");
  await press("2 镜");
  await press("打开详情");
  const description = "[aria-modal=true] textarea";
  await page.locator(description).click();
  await page.keyboard.type("rainy night ");
  expect(await page.$eval(description, (box) => (box as HTMLTextAreaElement).value)).toBe(
    "rainy night ",
  );
  await page.keyboard.type("pier");

  // A press beside the drawer only closes it, with the right button too.
  const box = await (await page.$("[data-node-id^=free_]"))?.boundingBox();
  await page.mouse.click((box?.x ?? 0) + 20, (box?.y ?? 0) + 20, { button: "right" });
  await page.waitForSelector("[aria-modal=true]", { hidden: true });
  expect(await page.$("[role=menu]")).toBe(null);
  await page.waitForSelector("[role=dialog][aria-label=分镜设置：新建分镜]");
  await expect
    .poll(async () => (await storedNodes())[0]?.data)
    .toMatchObject({
      content: "[景别]MS\n[运镜]static\n[画面]rainy night pier",
      params: { storyboardShots: 2 },
    });
  expect((await storedNodes())[0]?.data?.params).toEqual({ storyboardShots: 2 });
});

test("what a run has made shows on the open canvas, which stays as it was", async () => {
  const { page } = app;
  const chapterId = await page.evaluate(async (id) => {
    const project = await api.projects.get(id);
    const chapterId = project?.volumes[0]?.chapters[0]?.id ?? "";
    await api.projects.updateChapter(id, chapterId, { content: "场1 码头·夜" });
    return chapterId;
  }, projectId);
  const chapter = `[data-node-id="n-chapter-${chapterId}"]`;
  await page.click(chapter, { count: 2 });
  await page.waitForSelector("[role=dialog][aria-modal]");
  const place = () => page.$eval(chapter, (card) => card.getBoundingClientRect().toJSON());
  const before = await place();
  await page.evaluate(
    (id, targetId) => api.pipeline.run({ kind: "episode-scenes", projectId: id, targetId }),
    projectId,
    chapterId,
  );
  await page.waitForSelector("[data-node-id^=n-scene]");
  expect(await place()).toEqual(before);
  expect(await page.$("[role=dialog][aria-modal]")).not.toBe(null);
});

test("of five pictures one goes into the selected card, the others get their own", async () => {
  const folder = mkdtempSync(join(tmpdir(), "砚羽 图片-"));
  const files = [1, 2, 3, 4, 5].map((place) => join(folder, `${place}.png`));
  for (const file of files) writeFileSync(file, "");
  await addNode("图片");
  const [chooser] = await Promise.all([
    app.page.waitForFileChooser(),
    press("上传图片 / 视频 / 音频（写入选中媒体节点，或新建节点）"),
  ]);
  await chooser.accept(files);
  await expect.poll(titles).toEqual(["1", "2", "3", "4", "5"]);
  rmSync(folder, { recursive: true });
});

test("a picture stays after a restart, and goes with its work; a typed path shows one, too", async () => {
  const folder = mkdtempSync(join(tmpdir(), "砚羽 图片-"));
  const file = join(folder, "渡口 100%.png");
  writeFileSync(file, PIXEL);
  await addNode("图片");
  const [chooser] = await Promise.all([
    app.page.waitForFileChooser(),
    press("上传图片 / 视频 / 音频（写入选中媒体节点，或新建节点）"),
  ]);
  await chooser.accept([file]);
  await expect
    .poll(async () => (await storedNodes())[0]?.data?.note)
    .toBe("本地文件：渡口 100%.png");
  const pictures = join(app.dataRoot, "projects", `${projectId}.pictures`);
  await expect.poll(() => existsSync(pictures) && readdirSync(pictures)).toHaveLength(1);

  await app.restart();
  await open(`canvas/${projectId}`);
  const drawn = (alt: string) =>
    app.page.waitForFunction(
      (name) => {
        const picture = document.querySelector<HTMLImageElement>(`main img[alt="${name}"]`);
        return picture?.naturalWidth === 1;
      },
      {},
      alt,
    );
  await drawn("渡口 100%");

  await addNode("图片");
  await press("打开详情");
  await (await app.page.waitForSelector("[aria-modal=true] input[placeholder^=https]"))?.type(file);
  await drawn("新建图片");
  await app.page.evaluate((id) => api.projects.remove(id), projectId);
  expect(existsSync(pictures)).toBe(false);
  rmSync(folder, { recursive: true });
});
