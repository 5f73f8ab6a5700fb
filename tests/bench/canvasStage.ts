/*
 * Measures two canvas stages that hold the same cards and links: how long each takes to appear,
 * and how even its frames are under three gestures. `compareStages` builds one `CanvasDoc` and
 * hands it to both openers; the app stores it as a project, the library gets it reshaped. The
 * app's stage has to be opened first and stay on the page, because the library's stage is placed
 * by its box and `pointOn` counts from that box for both. What later calls into the page need is
 * kept on its `window`.
 */
import { readFileSync } from "node:fs";
import { setTimeout as pause } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { build } from "esbuild";
import type { Page } from "puppeteer-core";
import type { CanvasDoc, CanvasNode } from "../../src/shared/types/canvas.ts";
import type { App } from "../window/launch.ts";
import type { UsualStage } from "./usualStage.tsx";

const STAGE = "main section[aria-label=画布]";
const VIEWPORT = { x: -1200, y: -900, zoom: 0.5 };

/** Texts in rows, each linked to a neighbour and every tenth to a far one. */
function canvasOf(size: number): CanvasDoc {
  const columns = Math.ceil(Math.sqrt(size));
  // Wraps round, so a link that runs past the last node ends at one of the first, and no edge
  // points to a node that isn't there.
  const id = (n: number) => `free_${n % size}`;
  const nodes = Array.from({ length: size }, (_, n): CanvasNode => {
    const place = { x: (n % columns) * 300, y: Math.floor(n / columns) * 200 };
    const data = { title: `便签 ${n}`, content: "夜色漫过海面，守灯人又添了一勺油。".repeat(3) };
    return { id: id(n), type: "text", refId: id(n), ...place, collapsed: false, data };
  });
  const edges = nodes.map((node, n) => {
    // With 400 nodes in 20 columns, node 1 goes to `free_22`, one row down and one column on; node
    // 10 goes to `free_73`.
    const to = id(n % 10 === 0 ? n * 7 + 3 : n + columns + 1);
    return { id: `e-${node.id}__${to}`, from: node.id, to, label: "引用" };
  });
  return { nodes, edges, viewport: VIEWPORT };
}

/**
 * The fixed size leaves 60 between two columns and 52 between two rows; `pointOn` relies on the
 * gap between columns for its point on the ground.
 */
function usualStageOf({ nodes, edges, viewport }: CanvasDoc): UsualStage {
  return {
    nodes: nodes.map(({ id, x, y, data }) => ({
      id,
      position: { x, y },
      data: { label: data?.title },
      style: { width: 240, height: 148 },
    })),
    edges: edges.map(({ id, from, to, label }) => ({ id, source: from, target: to, label })),
    viewport,
  };
}

/** Milliseconds until the stage shows its nodes. */
async function openCanvas({ page }: App, canvas: CanvasDoc): Promise<number> {
  await page.evaluate(async (doc) => {
    const fields = { kind: "novel", title: "测量用的画布", premise: "", target: {} } as const;
    const { id } = await api.projects.create(fields);
    await api.projects.update(id, { canvas: doc, volumes: [] });
    location.hash = `#/canvas/${id}`;
    // The measured visit is made by another call, which finds the id here. A change of the hash
    // loads no new page, so it stays.
    Object.assign(window, { canvasId: id });
  }, canvas);
  await page.waitForSelector("[data-node-id]");
  // The page's code is there now: what counts is the next visit.
  await page.evaluate(() => {
    location.hash = "#/home";
  });
  // Until the stage has gone, the nodes of the first visit would end the measured wait at once.
  await page.waitForSelector(STAGE, { hidden: true });
  return page.evaluate(async () => {
    const { canvasId } = window as unknown as { canvasId: string };
    const startedAt = performance.now();
    location.hash = `#/canvas/${canvasId}`;
    while (!document.querySelector("[data-node-id]")) await new Promise(requestAnimationFrame);
    // The nodes were found in a callback that runs before its frame is drawn; one frame on, they
    // have been painted.
    await new Promise(requestAnimationFrame);
    return performance.now() - startedAt;
  });
}

/** The same for the usual library, over our stage. */
async function openUsualStage({ page }: App, canvas: CanvasDoc): Promise<number> {
  const path = fileURLToPath(new URL("usualStage.tsx", import.meta.url));
  const options = { bundle: true, write: false, minify: true, jsx: "automatic" } as const;
  // A page has no `process`, so esbuild writes the value in, and React's production code is what
  // gets bundled.
  const define = { "process.env.NODE_ENV": '"production"' };
  const bundle = await build({ entryPoints: [path], ...options, define });
  const css = fileURLToPath(import.meta.resolve("@xyflow/react/dist/style.css"));
  await page.evaluate(bundle.outputFiles[0]?.text ?? "");
  // The page takes no style from elsewhere, but a script may make one.
  await page.evaluate(
    (text) => {
      const sheet = new CSSStyleSheet();
      sheet.replaceSync(text);
      document.adoptedStyleSheets = [sheet];
    },
    readFileSync(css, "utf8"),
  );
  return page.evaluate(
    async (stage, selector) => {
      const box = document.querySelector(selector)?.getBoundingClientRect();
      const { showUsualStage } = window as unknown as {
        showUsualStage(stage: UsualStage, box: DOMRect | undefined): () => void;
      };
      const startedAt = performance.now();
      Object.assign(window, { removeUsualStage: showUsualStage(stage, box) });
      const isShown = () => {
        const node = document.querySelector(".react-flow__node");
        // The library puts its nodes in the page hidden and shows them once it has measured them,
        // so being there isn't enough.
        return node && getComputedStyle(node).visibility === "visible";
      };
      while (!isShown()) await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
      return performance.now() - startedAt;
    },
    usualStageOf(canvas),
    STAGE,
  );
}

interface Frames {
  median: number;
  longest: number;
}

/**
 * Records the time stamp of each frame while the gesture runs. The handle keeps the record alive
 * in the page between the two calls, and `isOver` ends the chain of callbacks, which would
 * otherwise run on into the next measurement.
 */
async function framesOf(page: Page, gesture: () => Promise<void>): Promise<Frames> {
  const frames = await page.evaluateHandle(() => {
    const recorded = { times: [] as number[], isOver: false };
    const next = (time: number) => {
      recorded.times.push(time);
      if (!recorded.isOver) requestAnimationFrame(next);
    };
    requestAnimationFrame(next);
    return recorded;
  });
  await gesture();
  const times = await frames.evaluate((recorded) => {
    recorded.isOver = true;
    return recorded.times;
  });
  // A length is one stamp less the one before: 0, 17 and 50 give 17 and 33. Of an even number the
  // upper middle counts as the median, here 33; with fewer than two stamps both answers are 0.
  const lengths = times.slice(1).map((time, n) => time - (times[n] ?? 0));
  lengths.sort((a, b) => a - b);
  return { median: lengths[lengths.length >> 1] ?? 0, longest: lengths.at(-1) ?? 0 };
}

/**
 * The keys are also the names in the report, and `compareStages` chooses the starting point by
 * them: 拖动节点 begins on a card, the others on the ground.
 */
const GESTURES: Record<string, (page: Page, x: number, y: number) => Promise<void>> = {
  async 平移(page, x, y) {
    await page.mouse.move(x, y);
    await page.mouse.down();
    for (let step = 1; step <= 80; step += 1) await page.mouse.move(x - step * 5, y - step * 2);
    await page.mouse.up();
  },
  /** A turn of the wheel in each frame, out and in and out again. */
  async 缩放(page, x, y) {
    // Made inside the page, where a turn can wait for its frame: three runs of 30, so 90 events.
    // They bubble from the element under the point, so a listener on the stage around it hears
    // them.
    await page.evaluate(
      async (clientX, clientY) => {
        const target = document.elementFromPoint(clientX, clientY);
        const event = { clientX, clientY, bubbles: true, cancelable: true };
        for (const deltaY of [50, -50, 50]) {
          for (let step = 0; step < 30; step += 1) {
            await new Promise(requestAnimationFrame);
            target?.dispatchEvent(new WheelEvent("wheel", { ...event, deltaY }));
          }
        }
      },
      x,
      y,
    );
  },
  async 拖动节点(page, x, y) {
    await page.mouse.move(x, y);
    await page.mouse.down();
    for (let step = 1; step <= 80; step += 1) await page.mouse.move(x + step * 4, y + step * 2);
    await page.mouse.up();
  },
};

/** Where the stage shows ground, or the middle of a card: by the order of the cards. */
async function pointOn(page: Page, isCard: boolean): Promise<[number, number]> {
  const box = await page.$eval(STAGE, (stage) => stage.getBoundingClientRect().toJSON());
  const { x, y, zoom } = VIEWPORT;
  const [column, row] = [10, 11];
  const [right, down] = isCard ? [60, 80] : [270, 20];
  // From canvas to screen: the card in column 10, row 11 stands at 3000, 2200. The point 60 and 80
  // into it is 3060 * 0.5 - 1200 = 330 from the left of the stage and 2280 * 0.5 - 900 = 240 from
  // its top. The ground point, 270 into the column, lies past a card 240 wide.
  return [box.x + x + (column * 300 + right) * zoom, box.y + y + (row * 200 + down) * zoom];
}

/** Both stages with so many nodes and edges: how long they take to appear, and their frames. */
export async function compareStages(app: App, size: number): Promise<[string, string][]> {
  const canvas = canvasOf(size);
  const { page } = app;
  const lines: [string, string][] = [];
  for (const [name, open] of [
    ["画布", openCanvas],
    ["@xyflow/react", openUsualStage],
  ] as const) {
    const opening = await open(app, canvas);
    lines.push([`${name}，${size} 个节点和连线：首次显示`, `${opening.toFixed(0)} 毫秒`]);
    for (const [gesture, make] of Object.entries(GESTURES)) {
      // Lets the work of opening, or of the last gesture, die down, so that its frames don't count
      // for this one.
      await pause(1000);
      const [x, y] = await pointOn(page, gesture === "拖动节点");
      const { median, longest } = await framesOf(page, () => make(page, x, y));
      const value = `${median.toFixed(0)} / ${longest.toFixed(0)}`;
      lines.push([`　${gesture}：每帧的中位 / 最长毫秒（目标 17 / 33）`, value]);
    }
  }
  await page.evaluate(() => (window as unknown as { removeUsualStage(): void }).removeUsualStage());
  return lines;
}
