import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { App } from "../window/launch.ts";
import { DIRECTOR_PLAYBACK } from "./directorPlayback.ts";
import { LARGE_BOOK_ROWS } from "./largeBook.ts";
import { LARGE_CANVAS_ROWS } from "./largeCanvas.ts";
import { LONG_DRAMA } from "./longDrama.ts";
import { LONG_NOVEL_ROWS } from "./longNovel.ts";
import { LONG_REPLY } from "./longReply.ts";

/** One line of the table. A new measurement is a new entry in `ROWS`, nothing else. */
export interface Row {
  title: string;
  /** Brings the data in place; not measured. */
  prepare?(app: App): Promise<unknown>;
  /** Only the first time counts. */
  once?: boolean;
  /** Milliseconds. */
  measure(app: App): Promise<number>;
}

/** Milliseconds that something takes inside the page, the way across the bridge included. */
function inPage(work: () => Promise<unknown>): Row["measure"] {
  return ({ page }) =>
    page.evaluate(`(async () => {
      const started = performance.now();
      await (${work})();
      return performance.now() - started;
    })()`) as Promise<number>;
}

const LONG_TEXT = "夜色漫过海面，守灯人又添了一勺油。\n";

/** A project whose file has about this size; answers its id. */
async function createProject({ page }: App, bytes: number): Promise<string> {
  const content = LONG_TEXT.repeat(bytes / Buffer.byteLength(LONG_TEXT));
  return page.evaluate(async (text) => {
    const { id, volumes } = await api.projects.create({
      kind: "novel",
      title: "测量用的作品",
      premise: "",
      target: {},
    });
    const chapterId = volumes[0]?.chapters[0]?.id ?? "";
    await api.projects.updateChapter(id, chapterId, { content: text });
    return id;
  }, content);
}

export const ROWS: Row[] = [
  ...LONG_NOVEL_ROWS,
  ...LARGE_BOOK_ROWS,
  ...LARGE_CANVAS_ROWS,
  LONG_DRAMA,
  {
    title: "1000 次小的桥调用",
    measure: inPage(async () => {
      for (let call = 0; call < 1000; call += 1) await api.window.isMaximized();
    }),
  },
  {
    title: "projects.get，2 MB 的作品",
    async prepare(app) {
      const id = await createProject(app, 2_000_000);
      await app.page.evaluate((big) => sessionStorage.setItem("bench.big", big), id);
    },
    measure: inPage(() => api.projects.get(sessionStorage.getItem("bench.big") ?? "")),
  },
  {
    title: "projects.update，2 MB 的作品",
    measure: inPage(() =>
      api.projects.update(sessionStorage.getItem("bench.big") ?? "", { premise: "新的前提" }),
    ),
  },
  {
    title: "projects.list，200 部 300 KB 的作品，启动后第一次",
    async prepare(app) {
      const projects = join(app.dataRoot, "projects");
      const id = await createProject(app, 300_000);
      const text = readFileSync(join(projects, `${id}.json`), "utf8");
      for (let copy = 1; copy < 200; copy += 1) {
        const copyId = `${id}-${copy}`;
        writeFileSync(join(projects, `${copyId}.json`), text.replaceAll(id, copyId));
      }
    },
    once: true,
    measure: inPage(() => api.projects.list()),
  },
  { title: "projects.list，再次", measure: inPage(() => api.projects.list()) },
  LONG_REPLY,
  DIRECTOR_PLAYBACK,
];
