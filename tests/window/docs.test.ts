import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const LEFT = '[aria-label="左窗格"]';
const RIGHT = '[aria-label="右窗格"]';
const SPLITTER = "[role=separator]";

let app: App;
let projectId: string;

const { press, sees, open, shown } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp();
  projectId = await app.page.evaluate(async () => {
    const { id, docs = [] } = await api.projects.create({
      kind: "novel",
      title: "长夜灯塔",
      premise: "",
      target: {},
    });
    const long = "雨是在后半夜停的。沈砚把灯芯拧到最低，翻开名册。\n\n".repeat(8000);
    const [story, characters] = docs.map((doc) => ({ ...doc, pinned: true }));
    if (!story || !characters) throw new Error("A new work has two documents.");
    await api.projects.update(id, { docs: [story, { ...characters, content: long }] });
    return id;
  });
  await openDocs();
});
afterAll(() => app?.close());

async function openDocs(): Promise<void> {
  await app.page.evaluate((id) => {
    location.hash = `#/docs/${id}`;
  }, projectId);
  await app.page.waitForSelector(`${LEFT} .cm-content`);
}

const textIn = (pane: string) =>
  app.page.$eval(`${pane} .cm-content`, (content) => content.textContent ?? "");
const storedDocs = () =>
  app.page.evaluate(async (id) => (await api.projects.get(id))?.docs ?? [], projectId);

async function writeAtEnd(pane: string, text: string): Promise<void> {
  const { page } = app;
  await page.click(`${pane} .cm-line:last-child`);
  await page.keyboard.press("End");
  await page.keyboard.type(text);
}

test("a new document is written in one pane and read in the other", async () => {
  const { page } = app;
  await press("新建文档");
  const name = '[role=dialog] input[type="text"]';
  await page.waitForFunction((field) => document.activeElement?.matches(field), {}, name);
  await page.keyboard.type("第1集");
  await page.keyboard.press("Enter");
  await page.waitForSelector(`${LEFT} [role=tab][title="第1集.md"][aria-selected=true]`);
  await page.keyboard.type("天亮了。");
  await expect.poll(() => textIn(LEFT)).toMatch(/天亮了。$/);
  await press("分屏");
  await page.waitForSelector(`${RIGHT} .cm-content`);
  await writeAtEnd(LEFT, "雨停了。");
  await expect.poll(() => textIn(RIGHT)).toContain("雨停了。");
  await writeAtEnd(RIGHT, "灯灭了。");
  await expect.poll(() => textIn(LEFT)).toContain("雨停了。灯灭了。");

  // The left pane takes back what was written there, and only that.
  await page.click(`${LEFT} .cm-line:last-child`);
  await page.keyboard.down("Control");
  await page.keyboard.press("z");
  await page.keyboard.up("Control");
  await expect.poll(() => textIn(RIGHT)).toMatch(/天亮了。灯灭了。$/);
});

test("the splitter stops at the narrowest pane", async () => {
  const { page } = app;
  const box = await (await page.$(SPLITTER))?.boundingBox();
  if (!box) throw new Error("There is no splitter.");
  await page.mouse.move(box.x + 3, box.y + 200);
  await page.mouse.down();
  await page.mouse.move(20, box.y + 200, { steps: 5 });
  await page.mouse.up();
  const ratio = () => page.$eval(SPLITTER, (splitter) => splitter.getAttribute("aria-valuenow"));
  expect(await ratio()).toBe("26");
  await page.keyboard.press("ArrowRight");
  await expect.poll(ratio).toBe("28");
  await press("分屏");
  await page.waitForSelector(RIGHT, { hidden: true });
});

test("what is written into a long document shows beside it", async () => {
  const { page } = app;
  await page.click('[aria-label="工作区文件"] button[title^="角色设定.md"]');
  await page.waitForSelector('[aria-label="Markdown 预览"] p');
  await page.click(`${LEFT} .cm-line`);
  await page.keyboard.type("潮声一阵一阵退远，");
  await expect
    .poll(() => page.$eval('[aria-label="Markdown 预览"]', (preview) => preview.textContent))
    .toContain("退远，");
});

test("the window closes in the middle of a word, and every word is there again", async () => {
  await app.page.keyboard.type("塔");
  await app.restart();
  // What was typed is back in its place before any page shows.
  await openDocs();
  expect(await textIn(LEFT)).toContain("长夜灯塔");
  const docs = await storedDocs();
  expect(docs.map(({ title }) => title)).toEqual(["故事大纲.md", "角色设定.md", "第1集.md"]);
  expect(docs[1]).toMatchObject({ pinned: true, content: expect.stringContaining("退远，塔") });
  expect(docs[2]?.content).toContain("灯灭了。");
});

test("a work that is gone or can't be read says so, and a late answer opens nothing", async () => {
  const { page } = app;
  await open("docs/none");
  await sees("作品不存在或已删除");
  await page.evaluate((slowId) => {
    const projects: { get: typeof api.projects.get } = api.projects;
    const { get } = projects;
    let failures = 0;
    projects.get = async (id) => {
      if (id !== slowId || failures === 2) return get(id);
      await new Promise((fail) => addEventListener("fail", fail));
      failures += 1;
      throw new Error("磁盘没有响应");
    };
  }, projectId);
  const fail = () => page.evaluate(() => void dispatchEvent(new Event("fail")));
  await open(`docs/${projectId}`);
  await sees("正在载入工作区文件…");
  await open("docs/none");
  await sees("作品不存在或已删除");
  await fail();
  expect(await shown()).toContain("作品不存在或已删除");
  await open(`docs/${projectId}`);
  await sees("正在载入工作区文件…");
  await fail();
  await sees("磁盘没有响应");
  await press("重试");
  await page.waitForSelector(`${LEFT} .cm-content`);
});
