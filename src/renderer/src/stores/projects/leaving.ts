import { PAGE_LEAVES } from "../../../../bridge/leaving.ts";

/** Whoever has changes of the creator's that aren't stored yet. */
export interface Unsaved {
  /** Sends them before it returns. */
  flush(): Promise<unknown>;
  /** The last save failed, and what it had is still only here. */
  hasFailed(): boolean;
}

const savers = new Set<Unsaved>();

/** Sees to it that a page that goes takes nothing along, until the function returned is called. */
export function saveBeforeLeaving(saver: Unsaved): () => void {
  savers.add(saver);
  return () => savers.delete(saver);
}

/** For what ends with the window and isn't saved by itself: a window that closes on it asks first. */
export function askBeforeLeaving(isUnfinished: () => boolean): () => void {
  return saveBeforeLeaving({ flush: async () => {}, hasFailed: isUnfinished });
}

let awaited = 0;
askBeforeLeaving(() => awaited > 0);

/** For a call whose answer comes once only, such as one that is paid for: as above, until it is here. */
export async function askUntilAnswered<T>(call: Promise<T>): Promise<T> {
  awaited += 1;
  try {
    return await call;
  } finally {
    awaited -= 1;
  }
}

function saveUnfailed(): void {
  for (const saver of savers) if (!saver.hasFailed()) void saver.flush();
}

/** For as long as the page lives: its last moment sends what is unsaved; after a failure it asks first. */
export function watchLeaving(): void {
  window.addEventListener(PAGE_LEAVES, () => {
    for (const saver of savers) void saver.flush();
  });
  window.addEventListener("beforeunload", (event) => {
    if (![...savers].some((saver) => saver.hasFailed())) return;
    event.preventDefault();
    // After the answer a page that goes has little time.
    saveUnfailed();
  });
  // A hand on its way to the window's close button: that a disk is full has to be known when it is there.
  document.documentElement.addEventListener("mouseleave", ({ buttons }) => {
    if (buttons === 0) saveUnfailed();
  });
}
