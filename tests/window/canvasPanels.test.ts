import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { MockReply, MockRequest } from "../../src/main/selfcheck/mockLlm.ts";
import type { CanvasNode } from "../../src/shared/types/canvas.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const IDEAS = ["雨声", "灯影", "船歌"].map((title, place) => ({
  name: "create_node",
  args: { type: "text", title, x: place * 340, y: -400 },
}));

/** What the assistant does when its instruction names one of these. */
const TURNS = {
  改写: [{ name: "update_node", args: { nodeId: "手记", content: "灯灭了。" } }],
  重写: [{ name: "update_node", args: { nodeId: "便签", content: "船来了。" } }],
  删掉: [{ name: "delete_node", args: { nodeId: "旧稿" } }],
  续写: [{ name: "update_node", args: { nodeId: "对白", content: "「走吧。」" } }],
};
let finishWriting = () => {};
const isWritten = new Promise<void>((resolve) => {
  finishWriting = resolve;
});

/** Once the question has reached the model. */
let answerNow: (() => void) | undefined;

async function answer({ body, messages }: MockRequest): Promise<MockReply | undefined> {
  const asked = messages.at(-1)?.content ?? "";
  if (!body.tools) return undefined;
  if (asked.includes("续写")) await isWritten;
  if (asked.includes("不急"))
    await new Promise<void>((resolve) => {
      answerNow = resolve;
    });
  const [, calls] = Object.entries(TURNS).find(([word]) => asked.includes(word)) ?? [];
  return calls ? { text: "好了。", calls } : { text: "写了三个点子。", calls: IDEAS };
}

const PIXEL = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=",
  "base64",
);

let app: App;
let projectId: string;

const { press, open, sees, type } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ model: { reply: answer } });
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

test("an answer that comes while a card is dragged waits until it is put down", async () => {
  const { page } = app;
  await addNode("文本");
  for (let time = 0; time < 3; time += 1) await press("缩小");
  await press("画布助手");
  await page.keyboard.type("给我三个点子，不急");
  await page.keyboard.press("Enter");
  await expect.poll(() => answerNow).toBeDefined();
  await expect.poll(async () => (await storedNodes()).length).toBe(1);
  const zoom = await page.$eval(
    "[aria-label=缩放控制]",
    (bar) => Number.parseInt(bar.textContent, 10) / 100,
  );
  const x = (await storedNodes())[0]?.x ?? 0;
  const box = await (await page.$("[data-node-id^=free_]"))?.boundingBox();
  const [right, down] = [(box?.x ?? 0) + 30, (box?.y ?? 0) + 30];
  await page.mouse.move(right, down);
  await page.mouse.down();
  await page.mouse.move(right + 50, down);
  answerNow?.();
  await pause(500);
  await page.mouse.move(right + 100, down);
  await page.mouse.up();
  await expect.poll(titles).toEqual(["新建文本", "雨声", "灯影", "船歌"]);
  expect((await storedNodes())[0]?.x).toBeCloseTo(x + 100 / zoom, -1);
  await press("关闭画布助手");
});

test("whatever takes a card or its text away, 换回来 brings it back whole, after a restart too", async () => {
  const { page } = app;
  const own = (title: string) => `${title}：雨是在后半夜停的。`.repeat(40);
  const cards = [
    ["text", "手记"],
    ["text", "旧稿"],
    ["text", "对白"],
    ["text", "便签"],
    ["image", "插画"],
  ] as const;
  const nodes = cards.map(([type, title], place) => {
    const data = { title, content: own(title) };
    return {
      id: title,
      type,
      refId: title,
      x: (place % 3) * 320,
      y: place < 3 ? -400 : -170,
      data,
    };
  });
  const canvas = { nodes, edges: [], viewport: { x: 20, y: 570, zoom: 0.8 } };
  projectId = await page.evaluate(
    async (fields) => {
      const init = { kind: "short_drama" as const, title: "后半夜", premise: "", target: {} };
      const { id } = await api.projects.create(init);
      await api.projects.update(id, fields);
      return id;
    },
    { canvas },
  );
  await open(`canvas/${projectId}`);

  const ask = async (words: string) => {
    await page.locator("textarea[aria-label=画布助手输入框]").click();
    await page.keyboard.type(words);
    await page.keyboard.press("Enter");
  };
  const writeOn = async (words: string) => {
    await page.locator("[aria-modal=true] textarea").click();
    await page.keyboard.press("End");
    await page.keyboard.type(words);
  };
  const textOf = async (title: string) =>
    (await storedNodes()).find(({ id }) => id === title)?.data?.content;

  await page.waitForSelector("[data-node-id=手记]");
  await press("画布助手");
  await ask("重写便签");
  await expect.poll(() => textOf("便签")).toBe("船来了。");
  await page.click("[data-node-id=便签]", { count: 2 });
  await writeOn("又走了。");
  await page.keyboard.press("Escape");
  await press("撤销本轮");
  await expect.poll(() => textOf("便签")).toBe(own("便签"));
  await ask("改写手记");
  await expect.poll(() => textOf("手记")).toBe("灯灭了。");
  await ask("删掉旧稿");
  await expect.poll(() => textOf("旧稿")).toBeUndefined();

  await ask("续写对白");
  await page.click("[data-node-id=对白]", { count: 2 });
  await writeOn("她");
  finishWriting();
  await sees("助手的新稿：「走吧。」");
  await page.keyboard.type("笑");
  await page.keyboard.press("Escape");
  await page.waitForSelector("[aria-modal=true]", { hidden: true });
  await press("关闭画布助手");

  await page.click("[data-node-id=插画]");
  await page.locator("textarea[aria-label=媒体生成提示词]").fill("雪夜");
  await press("写入提示词");
  await expect.poll(() => textOf("插画")).toBe("雪夜");

  await app.restart();
  await open(`canvas/${projectId}`);
  await press("关闭引导");
  // From afar each is only a sign.
  for (let time = 0; time < 4; time += 1) await press("缩小");
  await app.page.waitForSelector("[data-far] [role=status]");
  const lineOf = (words: string) =>
    `::-p-xpath(//*[@role="status"][contains(., "${words}")]//button[contains(., "换")])`;
  expect((await textOf("对白"))?.replace("她笑", "")).toBe(own("对白"));
  for (const [title, words, text] of [
    ["手记", "换下的：手记", own("手记")],
    ["旧稿", "已删除「旧稿」", own("旧稿")],
    ["插画", "换下的：插画", own("插画")],
    ["便签", "换下的：船来了", "船来了。又走了。"],
    ["对白", "助手的新稿", "「走吧。」"],
  ] as const) {
    await app.page.locator(lineOf(words)).click();
    await expect.poll(() => textOf(title)).toBe(text);
  }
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
  await type("备注", "要逆光");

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
      note: "要逆光",
      params: { storyboardShots: 2 },
    });
  expect((await storedNodes())[0]?.data?.params).toEqual({ storyboardShots: 2 });
});

test("what a run has made shows on the open canvas, which stays as it was", async () => {
  const { page } = app;
  const chapterId = await page.evaluate(
    async (id) => (await api.projects.get(id))?.volumes[0]?.chapters[0]?.id ?? "",
    projectId,
  );
  const chapter = `[data-node-id="n-chapter-${chapterId}"]`;
  await page.click(chapter, { button: "right" });
  await page.locator('::-p-xpath(//*[@role="menuitem"][contains(., "在本章生成正文")])').click();
  // The run has found this episode, and that it isn't planned yet.
  await sees("「第1集」本章正文失败：该章节缺少梗概");
  await page.evaluate(
    (id, targetId) => api.projects.updateChapter(id, targetId, { content: "场1 码头·夜" }),
    projectId,
    chapterId,
  );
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
  const [chooser] = await Promise.all([app.page.waitForFileChooser(), press("+ 上传")]);
  await chooser.accept(files);
  await expect.poll(titles).toEqual(["1", "2", "3", "4", "5"]);
  rmSync(folder, { recursive: true });
});

test("a picture stays after a restart, and goes with its work; a typed path shows one, too", async () => {
  const folder = mkdtempSync(join(tmpdir(), "砚羽 图片-"));
  const file = join(folder, "渡口 100%.png");
  writeFileSync(file, PIXEL);
  await addNode("图片");
  const [chooser] = await Promise.all([app.page.waitForFileChooser(), press("+ 上传")]);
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
  await type("媒体链接", file);
  await drawn("新建图片");
  await app.page.evaluate((id) => api.projects.remove(id), projectId);
  expect(existsSync(pictures)).toBe(false);
  rmSync(folder, { recursive: true });
});
