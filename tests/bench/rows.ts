import type { App } from "../window/launch.ts";
import { createProject } from "./createProject.ts";
import { DIRECTOR_PLAYBACK } from "./directorPlayback.ts";
import { FIRST_LIST, FULL_FOLDER_ROWS } from "./fullFolder.ts";
import { LARGE_BOOK_ROWS } from "./largeBook.ts";
import { LARGE_CANVAS_ROWS } from "./largeCanvas.ts";
import { LONG_DRAMA_ROWS } from "./longDrama.ts";
import { LONG_NOVEL_ROWS } from "./longNovel.ts";
import { LONG_PREVIEW } from "./longPreview.ts";
import { LONG_REPLY } from "./longReply.ts";
import { STORED_REPLY } from "./storedReply.ts";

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

export const ROWS: Row[] = [
  ...LONG_NOVEL_ROWS,
  ...LARGE_BOOK_ROWS,
  ...LARGE_CANVAS_ROWS,
  ...LONG_DRAMA_ROWS,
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
  FIRST_LIST,
  {
    title: "projects.list，再次",
    measure: inPage(() => api.projects.list()),
  },
  LONG_REPLY,
  STORED_REPLY,
  DIRECTOR_PLAYBACK,
  LONG_PREVIEW,
  ...FULL_FOLDER_ROWS,
];
