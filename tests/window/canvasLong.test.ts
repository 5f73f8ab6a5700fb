import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply, MockRequest } from "../../src/main/selfcheck/mockLlm.ts";
import { characterOf, sceneOf, shotOf } from "../../src/renderer/src/canvas/sampleProject.ts";
import type { CanvasNode } from "../../src/shared/types/canvas.ts";
import { newChapter } from "../../src/shared/work/newChapter.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/** 8 episodes, 60 scenes and 400 shots; every shot has its two characters. */
const numbered = <T>(count: number, make: (n: number) => T) =>
  Array.from({ length: count }, (_, n) => make(n + 1));
const characters = numbered(12, (n) => characterOf(`c${n}`, { name: `渡客${n}` }));
const chapters = numbered(8, (episode) => {
  const scenes = numbered(episode <= 4 ? 8 : 7, (n) =>
    sceneOf(`${episode}-${n}`, { order: n, title: `第${episode}集的场${n}` }),
  );
  const shots = numbered(50, (n) => {
    const characterIds = [`c${(n % 12) + 1}`, `c${((n + episode) % 12) + 1}`];
    const sceneId = scenes[n % scenes.length]?.id ?? "";
    return shotOf(`${episode}-${n}`, sceneId, { order: n, characterIds });
  });
  return newChapter({ id: `${episode}`, title: `第${episode}集`, order: episode, scenes, shots });
});

async function answer({ body }: MockRequest): Promise<MockReply | undefined> {
  if (!body.tools) return undefined;
  const calls = [
    { name: "create_node", args: { type: "storyboard", title: "尾声", content: "灯灭了" } },
    { name: "add_edge", args: { from: "第8集", to: "尾声" } },
  ];
  return { text: "好了。", calls };
}

const STAGE = "section[aria-label=画布]";
let app: App;
let projectId = "";
const { press, sees } = handsOn(() => app.page);

beforeAll(async () => {
  app = await launchApp({ model: { reply: answer } });
  projectId = await app.page.evaluate(
    async (fields) => {
      const init = { kind: "short_drama" as const, title: "渡口", premise: "", target: {} };
      const { id } = await api.projects.create(init);
      await api.projects.update(id, fields);
      location.hash = `#/canvas/${id}`;
      return id;
    },
    { characters, volumes: [{ id: "v", title: "第一季", order: 1, premise: "", chapters }] },
  );
  await app.page.waitForSelector("[data-node-id]");
});
afterAll(() => app?.close());

const stored = async (): Promise<CanvasNode[]> =>
  (await app.page.evaluate(async (id) => (await api.projects.get(id))?.canvas?.nodes, projectId)) ??
  [];

/** The episodes of the shots that the stage shows. */
const episodesInView = () =>
  app.page.$eval(STAGE, (stage) => {
    const { top, bottom } = stage.getBoundingClientRect();
    const cards = [...stage.querySelectorAll<HTMLElement>("[data-node-id^=n-shot]")].filter(
      (card) => {
        const box = card.getBoundingClientRect();
        return box.bottom > top && box.top < bottom;
      },
    );
    return [...new Set(cards.map((card) => card.dataset.nodeId?.split("-")[2]))];
  });

test("in the fifth episode everything happens in the fifth episode, but for what belongs elsewhere", async () => {
  const { page } = app;
  const map = await (await page.waitForSelector("[title^=mini] canvas"))?.boundingBox();
  if (!map) throw new Error("there is no map");
  // The work's height takes the map's, but for its margins.
  await page.mouse.click(map.x + 12, map.y + 10 + (map.height - 20) * (4.5 / 8));
  await expect.poll(episodesInView).toEqual(["5"]);
  await press("适应画布");
  await expect
    .poll(() => page.$eval("[aria-label=缩放控制]", (bar) => bar.textContent))
    .toBe("25%");
  expect(await episodesInView()).toEqual(["5"]);

  const folder = mkdtempSync(join(tmpdir(), "砚羽 图片-"));
  const files = numbered(12, (n) => join(folder, `${n}.png`));
  for (const file of files) writeFileSync(file, "");
  const [chooser] = await Promise.all([page.waitForFileChooser(), press("+ 上传")]);
  await chooser.accept(files);
  await sees("已上传 12 个文件");
  const pictures = async () => (await stored()).filter(({ type }) => type === "image");
  await expect.poll(async () => (await pictures()).length).toBe(12);
  const [first, ...others] = await pictures();
  expect(others.map(({ data }) => data?.title)).toEqual(numbered(11, (n) => `${n + 1}`));
  const placesInBlock = others.map(({ x, y }) => [x - (first?.x ?? 0), y - (first?.y ?? 0)]);
  expect(placesInBlock).toEqual(numbered(11, (n) => [(n % 4) * 264, Math.floor(n / 4) * 248]));
  expect(await episodesInView()).toEqual(["5"]);
  const [hint, card] = await Promise.all(
    [`${STAGE} p:has(kbd)`, `[data-node-id=${first?.id}]`].map((selector) =>
      page.$eval(selector, (element) => element.getBoundingClientRect().toJSON()),
    ),
  );
  expect(card.top).toBeGreaterThan(hint.bottom);

  await press("画布助手");
  await page.locator("textarea[aria-label=画布助手输入框]").fill("给第8集加一张尾声分镜");
  await page.keyboard.press("Enter");
  await sees("已执行 2 个画布操作");
  await expect
    .poll(async () => (await stored()).some(({ type }) => type === "storyboard"))
    .toBe(true);
  const nodes = await stored();
  const epilogue = nodes.find(({ type }) => type === "storyboard");
  const episode = nodes.find(({ id }) => id === "n-chapter-8");
  expect(epilogue).toMatchObject({ x: (episode?.x ?? 0) - 324, y: episode?.y });
  rmSync(folder, { recursive: true });
});
