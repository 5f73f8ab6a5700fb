import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const TEXT = "main .cm-content";
const PARAGRAPH = "雨是在后半夜停的。沈砚把灯芯拧到最低，借着那一线黄光翻开名册，墨迹却一笔未散。";
const ARRIVED = "新写的一稿。";

let app: App;
let projectId: string;

const { press, sees } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ width: 1080, height: 700 });
  projectId = await app.page.evaluate(async (text) => {
    const target = { chaptersPerVolume: 2 };
    const init = { kind: "novel", title: "潮信", premise: "", target } as const;
    const { id, volumes } = await api.projects.create(init);
    const review = { score: 82, dimensions: [], issues: ["开头略慢。"], suggestion: "" };
    const [first] = volumes[0]?.chapters ?? [];
    const content = Array(30).fill(text).join("\n");
    await api.projects.updateChapter(id, first?.id ?? "", { content, synopsis: text, review });
    location.hash = `#/workbench/${id}`;
    return id;
  }, PARAGRAPH);
  await openChapter("第1章");
});
afterAll(() => app?.close());

async function openChapter(title: string): Promise<void> {
  const row = `//*[@aria-label="卷章结构"]//button[@title="${title}"]`;
  await app.page.locator(`::-p-xpath(${row})`).click();
  await app.page.waitForSelector(`main section[aria-label="${title}"]`);
}

async function pressWithControl(key: "f" | "s" | "z"): Promise<void> {
  await app.page.keyboard.down("Control");
  await app.page.keyboard.press(key);
  await app.page.keyboard.up("Control");
}

const firstLine = () => app.page.$eval(`${TEXT} .cm-line`, (line) => line.textContent);

/** Stores another text in the first chapter; a run that ends makes the page look. */
async function storeOutside(content: string): Promise<void> {
  await app.page.evaluate(
    async (id, text) => {
      const project = await api.projects.get(id);
      const targetId = project?.volumes[0]?.chapters[0]?.id ?? "";
      await api.projects.updateChapter(id, targetId, { content: text });
      const ended = new Promise((resolve) => api.on.pipelineEvent(resolve));
      await api.pipeline.run({ kind: "summary", projectId: id, targetId: "none" });
      await ended;
    },
    projectId,
    content,
  );
}

test("the smallest window shows twelve lines, each paragraph two characters in", async () => {
  const { lines, indent } = await app.page.$eval(TEXT, (content) => {
    const range = document.createRange();
    const view = content.parentElement?.getBoundingClientRect() ?? new DOMRect();
    const tops = new Set<number>();
    for (const line of content.querySelectorAll(".cm-line")) {
      range.selectNodeContents(line);
      for (const { top, bottom } of range.getClientRects()) {
        if (top >= view.top && bottom <= view.bottom) tops.add(Math.round(top));
      }
    }
    const first = content.querySelector(".cm-line");
    return { lines: tops.size, indent: first && getComputedStyle(first).textIndent };
  });
  expect(lines).toBeGreaterThanOrEqual(12);
  expect(indent).toBe("34px");
});

test("a press beside the text writes into its line; undoing lives through saves and other chapters", async () => {
  // Opened for reading: a key pressed by chance changes nothing.
  await app.page.keyboard.type("误");
  const line = await app.page.$eval(`${TEXT} .cm-line`, (first) => {
    const { left, top } = first.getBoundingClientRect();
    return { left, top };
  });
  await app.page.mouse.click(line.left - 12, line.top + 17);
  await app.page.keyboard.type("那场");
  await pressWithControl("s");
  await sees("· 已保存");
  expect(await firstLine()).toBe(`那场${PARAGRAPH}`);
  await openChapter("第2章");
  await app.page.keyboard.type("第二章");
  await pressWithControl("z");
  await pressWithControl("z");
  expect(await firstLine()).not.toContain("雨");
  await openChapter("第1章");
  await pressWithControl("z");
  await expect.poll(firstLine).toBe(PARAGRAPH);
});

test("a text that comes while an input method composes waits, and can be undone", async () => {
  const session = await app.page.createCDPSession();
  const compose = (text: string) =>
    session.send("Input.imeSetComposition", {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  await compose("na");
  await sees("· 已保存");
  await storeOutside(ARRIVED);
  await sees("换回来");
  await compose("na chang");
  expect(await firstLine()).toBe(`na chang${PARAGRAPH}`);
  await session.send("Input.insertText", { text: "那场" });
  await expect.poll(firstLine).toBe(ARRIVED);
  await pressWithControl("z");
  await expect.poll(firstLine).toBe(`那场${PARAGRAPH}`);
});

test("what is replaced is counted, and taken back by the same button's keys", async () => {
  await pressWithControl("f");
  await app.page.keyboard.type("雨");
  await app.page.keyboard.press("Tab");
  await app.page.keyboard.type("雪");
  await press("全部替换");
  await sees("已替换 30 处");
  expect(await firstLine()).toMatch(/^那场雪/);
  await pressWithControl("z");
  await sees("/ 30");
  expect(await firstLine()).toBe(`那场${PARAGRAPH}`);
  await app.page.keyboard.press("Escape");
});

test("no letter is lost between two chapters, however fast they are typed", async () => {
  const { page } = app;
  const failures: unknown[] = [];
  page.on("pageerror", (error) => failures.push(error));
  const rows = await page.$$("[aria-label=卷章结构] button[title$=章]");
  const places = await Promise.all(rows.map((row) => row.clickablePoint()));
  const storedLetters = () =>
    page.evaluate(async (id) => {
      const chapters = (await api.projects.get(id))?.volumes[0]?.chapters ?? [];
      return chapters.flatMap(({ content }) => content.match(/[a-z]/g) ?? []).length;
    }, projectId);
  const before = await storedLetters();
  const typing = page.keyboard.type("abcdefghij".repeat(30));
  for (let click = 0; click < 20; click += 1) {
    for (const { x, y } of places) await page.mouse.click(x, y);
  }
  await typing;
  await expect.poll(storedLetters).toBe(before + 300);
  expect(failures).toEqual([]);
});
