/*
 * Uses real pointer, keyboard and clipboard input where the layout or the browser's own behaviour
 * decides the result. Positions are measured on the page with `boxOf` and then clicked as bare
 * coordinates, so a click lands on whatever lies on top there, as it would for a user. The app is
 * shared and opened in a low window; the first two tests use the works created at the start, while
 * the others make or open what they need.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/**
 * A list broken by a rule and going on at 3, with bullets, a task box and a bullet directly inside
 * a number: cases in which copied text could lose its marks.
 */
const REPLY =
  "# 第三章\n\n守灯人**沈砚**数着钟声。\n\n1. 名册\n2. 潮汐表\n\n---\n\n3. 码头 夜 外\n\n   - 雨\n   - [ ] **灯**灭\n\n4. - 渡口";

let app: App;
let workId: string;

const { open, press, sees, type } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ height: 750, model: { reply: () => REPLY } });
  workId = await app.page.evaluate(async () => {
    const init = { kind: "novel", premise: "", target: {} } as const;
    await api.projects.create({ ...init, title: "潮信" });
    // Only the id of the second work is kept. The first one is there to be switched to.
    return (await api.projects.create({ ...init, title: "长夜灯塔" })).id;
  });
});
afterAll(() => app?.close());

const heading = () => app.page.$eval("main h1", (title) => title.textContent);

/**
 * Waits until the element exists and throws if it has no box, so no test goes on with missing
 * coordinates. The middle is added for clicking.
 */
async function boxOf(selector: string) {
  const box = await (await app.page.waitForSelector(selector))?.boundingBox();
  if (!box) throw new Error(`${selector} isn't shown`);
  return { ...box, midX: box.x + box.width / 2, midY: box.y + box.height / 2 };
}

test("beside a text the works open for a click, and never for a pointer on its way to the chapters", async () => {
  const { mouse } = app.page;
  await open(`workbench/${workId}`);
  const chapter = await boxOf("main ::-p-text(第2章)");
  const strip = await boxOf("section button[title=潮信] svg");
  await mouse.move(strip.midX, chapter.midY, { steps: 20 });
  // Half a second for the list to open by mistake. It would then lie over the chapter, and the
  // click below, at a place measured before, would miss it.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await mouse.click(chapter.midX, chapter.midY);
  await app.page.waitForSelector("main section[aria-label=第2章]");

  // Whoever clicks twice opens the list too, and nothing in it.
  await mouse.click(strip.midX, strip.midY, { count: 2 });
  expect(await heading()).toBe("长夜灯塔");
  // 80 pixels to the right of the strip lies the entry in the opened list, not the strip itself.
  await mouse.click(strip.midX + 80, strip.midY);
  await expect.poll(heading).toBe("潮信");
  // The same place as before: the list must have closed after the choice, or it would catch this
  // click.
  await mouse.click(chapter.midX, chapter.midY);
  await app.page.waitForSelector("main section[aria-label=第2章]");
  expect(await heading()).toBe("潮信");
});

test("in a low window the first click after typing a prompt counts", async () => {
  await open(`canvas/${workId}`);
  await type("媒体生成提示词", "雨夜灯塔");
  const { midX, midY } = await boxOf("main button[aria-label=资产中心]");
  // The button is held for 100 ms. If leaving the prompt field moved the layout in between, press
  // and release would hit different elements and no click would come of it.
  await app.page.mouse.click(midX, midY, { delay: 100 });
  await app.page.waitForSelector("main button[aria-label=资产中心][aria-pressed=true]");
  await press("资产中心");

  // The bar, over which the menu stands, gets lower with that click.
  await type("媒体生成提示词", "远景");
  await press("更多");
  // The space between the lower edge of the menu and the bar: a menu at 500 with a height of 120
  // and a bar at 626 give 6. It is polled because the menu has to follow when the bar changes its
  // height.
  const gap = async () => {
    const menu = await boxOf("main [role=menu]");
    return (await boxOf("main [aria-label=画布工具条]")).y - menu.y - menu.height;
  };
  await expect.poll(gap).toBe(6);
});

test("the card that the keyboard leads to doesn't lie under the map", async () => {
  const id = await app.page.evaluate(async () => {
    const init = { kind: "novel", title: "手记", premise: "", target: {} } as const;
    const { id } = await api.projects.create(init);
    const node = { id: "free_a", type: "text" as const, refId: "", x: 900, y: 330 };
    const canvas = { nodes: [node], edges: [], viewport: { x: 0, y: 0, zoom: 1 } };
    await api.projects.update(id, { canvas });
    return id;
  });
  await open(`canvas/${id}`);
  await app.page.waitForSelector("[data-node-id=free_a]");
  // A key press first, so that the browser takes the focus that follows as coming from the
  // keyboard.
  await app.page.keyboard.press("Tab");
  await app.page.focus("[data-node-id=free_a]");
  const [card, map] = [await boxOf("[data-node-id=free_a]"), await boxOf("main [title^=mini]")];
  // Clear of the map means ending to the left of it or above it; one of the two is enough.
  expect(card.x + card.width < map.x || card.y + card.height < map.y).toBe(true);
});

test("what is copied has its structure, and none of the theme's colours", async () => {
  const { keyboard } = app.page;
  await open("chat");
  await app.page.click("section [aria-label=新建会话]");
  await type("创作指令", "写一章");
  await keyboard.press("Enter");
  await sees("潮汐表");
  const copyOf = async (selector: string) => {
    // The keys may overtake a call that isn't awaited.
    const pasted = await app.page.evaluateHandle((part) => {
      getSelection()?.selectAllChildren(document.querySelector(part) as Node);
      const copy = new Promise<{ html?: string; text?: string }>((resolve) => {
        addEventListener("paste", ({ clipboardData: data }) =>
          resolve({ html: data?.getData("text/html"), text: data?.getData("text") }),
        );
      });
      // Wrapped in an object, because a bare promise would be awaited here, before the keys that
      // settle it are pressed.
      return { copy };
    }, selector);
    // Real keys, so the browser itself builds the HTML and the text that the paste listener
    // receives.
    await keyboard.down("Control");
    await keyboard.press("c");
    await keyboard.press("v");
    await keyboard.up("Control");
    return pasted.evaluate(({ copy }) => copy);
  };
  const { html, text } = await copyOf("main");
  expect(html).toMatch(
    /<h1>第三章<\/h1>\s*<p>守灯人<strong>沈砚<\/strong>数着钟声。<\/p>\s*<ol>\s*<li>名册<\/li>/,
  );
  // Nor what can't be selected, such as a button's name.
  expect(html).not.toMatch(/color|class|发送</);
  // In the text a list has the marks that the page shows: that of the sessions has none.
  const lines = text?.replace(/\n+/g, "\n");
  expect(lines).toMatch(/^会话\n写一章\n/);
  expect(lines).toContain("\n1. 名册\n2. 潮汐表\n3. 码头 夜 外\n• 雨\n• [ ] 灯灭\n4. • 渡口\n");
  const part = await copyOf("main p:has(strong)");
  // The children of a single paragraph are selected, so the copy has no paragraph around it but
  // keeps the bold part.
  expect(part.html).toBe("守灯人<strong>沈砚</strong>数着钟声。");
});
