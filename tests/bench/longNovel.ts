/*
 * Makes a novel of 400 chapters and measures the way into it, typing in it and saving it by
 * keyboard. The helpers take a title, so that other rows can measure a novel of their own. The
 * first row creates the novel in which the next two type, and those two can share one open editor.
 */
import type { Page } from "puppeteer-core";
import type { App } from "../window/launch.ts";
import { longestWaitOfKeys } from "./longestWaitOfKeys.ts";
import type { Row } from "./rows.ts";

const TITLE = "四百章的长篇";
const cardOf = (title: string) => `main [aria-label="${title}"]`;
const LAST_CHAPTER = "[aria-label=卷章结构] section > :last-child button";
const TEXT = ".cm-content";

/** 400 chapters, no two alike; answers the novel's id. */
export function createNovel({ page }: App, title: string, chapterLength: number): Promise<string> {
  return page.evaluate(
    async (title, length) => {
      const init = { kind: "novel", title, premise: "测量用的长篇", target: {} } as const;
      const { id, volumes } = await api.projects.create(init);
      const [volume] = volumes;
      const [chapter] = volume?.chapters ?? [];
      if (!volume || !chapter) throw new Error("a new novel has no chapter");
      // The first chapter is the pattern. The number in front makes each text its own, and
      // `padEnd` brings them all to the same length, which is also set as `wordCount`.
      const chapters = Array.from({ length: 400 }, (_, index) => ({
        ...chapter,
        id: `${chapter.id}-${index}`,
        title: `第${index + 1}章`,
        content: `${index}`.padEnd(length, "夜色漫过海面，守灯人又添了一勺油。"),
        wordCount: length,
      }));
      await api.projects.update(id, { volumes: [{ ...volume, chapters }] });
      return id;
    },
    title,
    chapterLength,
  );
}

/** As after a start: neither the page nor its half of the bridge knows the novel. */
async function showFreshList({ page }: App, title: string): Promise<void> {
  // The address is set before the reload and outlives it, so the page comes up on the list of
  // projects.
  await page.evaluate(() => {
    location.hash = "#/projects";
  });
  await page.reload();
  await page.waitForSelector(cardOf(title));
}

export async function clickToWorkbench(app: App, title: string): Promise<number> {
  await showFreshList(app, title);
  return app.page.evaluate(async (card) => {
    const started = performance.now();
    // Clicked from inside the page, so that no message between the processes is counted.
    document.querySelector<HTMLElement>(card)?.click();
    while (!document.querySelector("[aria-label=卷章结构]")) {
      await new Promise(requestAnimationFrame);
    }
    // One frame more, so that the workbench has been drawn and not just put in the page.
    await new Promise(requestAnimationFrame);
    return performance.now() - started;
  }, cardOf(title));
}

export async function openLastChapter(app: App, title = TITLE): Promise<Page> {
  const { page } = app;
  // An editor that is open already is used as it stands; the title counts when there is none.
  if (!(await page.$(TEXT))) {
    await showFreshList(app, title);
    await page.click(cardOf(title));
    await page.locator(LAST_CHAPTER).click();
  }
  await page.locator(TEXT).click();
  return page;
}

export const LONG_NOVEL_ROWS: Row[] = [
  {
    title: "400 章的长篇：从点击到工坊（目标 1000）",
    prepare: (app) => createNovel(app, TITLE, 3000),
    measure: (app) => clickToWorkbench(app, TITLE),
  },
  {
    title: "　在它的编辑器里打字，最长的一次等待（目标 30）",
    async measure(app) {
      const page = await openLastChapter(app);
      return longestWaitOfKeys(page);
    },
  },
  {
    title: "　从 Ctrl+S 到「已保存」（目标 300）",
    async measure(app) {
      const page = await openLastChapter(app);
      // Something has to be unsaved, or the sign of an earlier save could still be standing there.
      await page.keyboard.type("夜");
      await page.evaluate(() => {
        window.addEventListener(
          "keydown",
          ({ key, timeStamp }) => {
            // The event's stamp is on the clock of `performance.now()`, so the measured time
            // begins with the key itself. Control comes as a `keydown` of its own and is passed
            // over.
            if (key === "s") document.body.dataset.pressedAt = String(timeStamp);
          },
          { capture: true },
        );
      });
      await page.keyboard.down("Control");
      await page.keyboard.press("s");
      await page.keyboard.up("Control");
      return page.evaluate(async () => {
        while (!document.querySelector("main")?.textContent?.includes("· 已保存")) {
          await new Promise(requestAnimationFrame);
        }
        return performance.now() - Number(document.body.dataset.pressedAt);
      });
    },
  },
];
