/*
 * Saves, opens and types in a novel of several megabytes. `createLargeBook` leaves the id and the
 * canvas on the page's `window`, where `saveCanvas` finds them. A reload drops them, so the rows
 * that save stand before the ones that open the book from a fresh list.
 */
import type { App } from "../window/launch.ts";
import { longestWaitOfKeys } from "./longestWaitOfKeys.ts";
import { clickToWorkbench, createNovel, openLastChapter } from "./longNovel.ts";
import type { Row } from "./rows.ts";

const TITLE = "九兆半的长篇";

/** With 600 nodes on its canvas, 9.5 MB in all. */
async function createLargeBook(app: App): Promise<void> {
  // 400 chapters of 7,500 characters, at three bytes for nearly each, make about 9 MB of text.
  const id = await createNovel(app, TITLE, 7500);
  const nodes = Array.from({ length: 600 }, (_, index) => ({
    id: `free_${index}`,
    type: "text" as const,
    refId: `free_${index}`,
    x: index * 10,
    y: 0,
    collapsed: false,
    data: { title: `便签${index}`, content: "夜色漫过海面，守灯人又添了一勺油。".repeat(5) },
  }));
  const canvas = { nodes, edges: [], viewport: { x: 1, y: 0, zoom: 1 } };
  await app.page.evaluate(
    async (book) => {
      await api.projects.update(book.id, { canvas: book.canvas });
      Object.assign(window, { book });
    },
    { id, canvas },
  );
}

/** Moves a node and saves; answers how long that took, and the longest of the calls meanwhile. */
function saveCanvas({ page }: App): Promise<{ save: number; otherCall: number }> {
  return page.evaluate(async () => {
    const { book } = window as unknown as {
      book: { id: string; canvas: { nodes: { x: number }[] } };
    };
    const [first] = book.canvas.nodes;
    // Changes the canvas each time, so that no save repeats the one before.
    if (first) first.x += 1;
    const started = performance.now();
    let save = 0;
    // Not awaited here, so the loop below can go on calling while the save is under way.
    const saved = api.projects.update(book.id, { canvas: book.canvas as never }, { quiet: true });
    saved.then(() => {
      save = performance.now() - started;
    });
    let otherCall = 0;
    // 0 stands for not saved yet. The calls come one after the other, and at least one is timed.
    while (save === 0) {
      const asked = performance.now();
      await api.window.isMaximized();
      otherCall = Math.max(otherCall, performance.now() - asked);
    }
    return { save, otherCall };
  });
}

export const LARGE_BOOK_ROWS: Row[] = [
  {
    title: "9.5 MB 的长篇：保存一次画布（目标 50）",
    prepare: createLargeBook,
    // This row and the next each make a save of their own and keep one half of the answer.
    measure: async (app) => (await saveCanvas(app)).save,
  },
  {
    title: "　其间另一个调用最长的等待（目标 15）",
    measure: async (app) => (await saveCanvas(app)).otherCall,
  },
  { title: "　从点击到工坊", measure: (app) => clickToWorkbench(app, TITLE) },
  {
    title: "　打字两秒，最长的一次等待，其间写下的文字一直在存（目标 30）",
    measure: async (app) => longestWaitOfKeys(await openLastChapter(app, TITLE), 40),
  },
];
