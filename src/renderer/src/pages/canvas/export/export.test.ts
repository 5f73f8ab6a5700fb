/*
 * Tests what the two exports produce: picture sizes, file names, fitted texts, the layout file and
 * a whole PNG export. Most tests call one function directly; the last goes through the real store
 * and `onExportPng`, in a page that `stubPage` puts together from stubs. The hooks open the sample
 * project before each test and clear globals, spies and toasts after it, so no test depends on
 * another.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { canvasDoc, openCanvas } from "../../../canvas/document.ts";
import { edgePath } from "../../../canvas/geometry.ts";
import { visibleEdgesOf } from "../../../canvas/links.ts";
import { sampleProject } from "../../../canvas/sampleProject.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { ellipsizeText, wrapTextLines } from "./drawing.ts";
import { onExportPng } from "./exportActions.ts";
import { canvasLayoutFile } from "./exportCanvasJson.ts";
import { pictureSize } from "./exportCanvasPng.ts";
import { titleInName } from "./titleInName.ts";

// Vitest moves this above the imports, so the modules under test get the scripted bridge from the
// start.
vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));

// The sizes work out with 160 added to each side of the world: (300 + 160) × 2 = 920, and 5160 is
// enlarged to 5600. At half size the fourth would be 6080 each way, so it goes below half; the
// fifth keeps half although it is far longer than 5600.
test.each([
  { world: [300, 128], picture: [920, 576], why: "twice the world" },
  { world: [5000, 1000], picture: [5600, 1259], why: "the usual side" },
  { world: [11_040, 2000], picture: [5600, 1080], why: "half the world" },
  { world: [12_000, 12_000], picture: [5600, 5600], why: "as many pixels as there may be" },
  { world: [1400, 30_000], picture: [780, 15_080], why: "a long work that can be read" },
])("$world give a picture of $picture: $why", ({ world: [width = 0, height = 0], picture }) => {
  const size = pictureSize({ width, height });
  expect([size.width, size.height]).toEqual(picture);
});

// In the last row the emoji takes two UTF-16 units, the 80th and 81st: a cut at 80 would split it,
// so it is dropped whole.
test.each([
  ["", "未命名作品"],
  ["长".repeat(100), "长".repeat(80)],
  [`${"长".repeat(79)}😀`, "长".repeat(79)],
])("the title %j begins a file's name as %j", (title, name) => {
  expect(titleInName(title)).toBe(name);
});

/** Every character is as wide as one unit. */
const ruler = {
  // Spreading counts code points, so an emoji is one wide, where `text.length` would give two.
  measureText: (text: string) => ({ width: [...text].length }),
} as CanvasRenderingContext2D;

test("texts fill their room and not more", () => {
  expect(ellipsizeText(ruler, "一二三四", 4)).toBe("一二三四");
  // The mark takes up room too, so three characters are left of five.
  expect(ellipsizeText(ruler, "一二三四五", 4)).toBe("一二三…");
  // Even where nothing fits, the mark itself is returned.
  expect(ellipsizeText(ruler, "一二", 0)).toBe("…");
  // Ten characters in two lines of four: the last two are dropped without a mark.
  expect(wrapTextLines(ruler, "一二三😀五六七八九十", 4, 2)).toEqual(["一二三😀", "五六七八"]);
  expect(wrapTextLines(ruler, "一二三四五", 4, 3)).toEqual(["一二三四", "五"]);
  expect(wrapTextLines(ruler, "", 4, 3)).toEqual([]);
});

const HIDDEN = "e-n-chapter-first__n-scene-s1";

test("the layout file names every card and every edge that isn't hidden", () => {
  const project = sampleProject();
  const free = { id: "f", type: "text" as const, refId: "f", x: 1, y: 2, data: { title: "雨" } };
  const link = { id: "l", from: "f", to: "n-shot-a", label: "引用" };
  const canvas = openCanvas({
    ...project,
    canvas: { nodes: [free], edges: [link], viewport: { x: 3, y: 4, zoom: 2 } },
  });
  // The canvas keeps collapsed cards by node id; this gives nodes that carry the flag themselves,
  // as the file expects.
  const { nodes } = canvasDoc({ ...canvas, collapsed: { "n-shot-a": true } });
  const hidden = { ...canvas, hiddenEdges: [HIDDEN] };
  const edges = visibleEdgesOf(hidden);
  // Going through text and back compares what a reader of the file gets.
  const file = JSON.parse(
    JSON.stringify(canvasLayoutFile({ project, nodes, edges, viewport: canvas.viewport })),
  );
  expect(file).toMatchObject({
    app: "Inkwren",
    version: "2.0.0",
    kind: "canvas-layout",
    projectId: "p",
    title: "归途",
    viewport: { x: 3, y: 4, zoom: 2 },
    stats: { structural: nodes.length - 1, free: 1, edges: edges.length },
  });
  // The free node comes last, after the structural ones, and keeps its data.
  expect(file.nodes.at(-1)).toEqual({ ...free, collapsed: false });
  expect(file.nodes.find(({ id }: { id: string }) => id === "n-shot-a")).toEqual({
    id: "n-shot-a",
    type: "shot",
    refId: "a",
    x: expect.any(Number),
    y: expect.any(Number),
    collapsed: true,
  });
  expect(file.edges.at(-1)).toEqual({ ...link, weak: false });
  expect(JSON.stringify(file.edges)).not.toContain(HIDDEN);
});

/** A page whose canvas draws into nothing, but for `lines`, and whose encoder answers as told. */
function stubPage(encoded: Blob | null) {
  const drawn = () => {};
  const lines: string[] = [];
  // Card borders are stroked without a path, so only edges end up in `lines`.
  const stroke = (path?: { line: string }) => void (path && lines.push(path.line));
  const pen = { ...ruler, stroke };
  // Any name the pen doesn't have answers with a function that does nothing, so the drawing code
  // can call whatever it needs.
  const surface = new Proxy(pen, { get: (known, name) => Reflect.get(known, name) ?? drawn });
  // `createElement` gives this one element for every tag, so it serves both as the canvas and as
  // the link that is clicked to download.
  const element = {
    getContext: () => surface,
    toBlob: (answer: BlobCallback) => answer(encoded),
    click: vi.fn(),
    remove: drawn,
  };
  vi.stubGlobal("document", { createElement: () => element, body: { append: drawn } });
  vi.stubGlobal("getComputedStyle", () => ({ getPropertyValue: () => "" }));
  vi.stubGlobal(
    "Path2D",
    class {
      /**
       * Keeps the path's text, which a real Path2D doesn't give back, for `stroke` to record.
       */
      constructor(readonly line: string) {}
    },
  );
  return { click: element.click, lines };
}

const toasts = () => useUi.getState().toasts.map(({ text }) => text);

beforeEach(() => {
  const project = sampleProject();
  useCanvas.setState({ ...openCanvas(project), project, projectId: project.id });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  useUi.setState({ toasts: [] });
});

test("a picture has the links between the cards, and is announced when there is a file", async () => {
  // The failure is logged as well, which would clutter the test's output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  // `toBlob` answers null when encoding fails; that has to end in a toast and no download.
  const failed = stubPage(null);
  await onExportPng();
  expect([toasts(), failed.click.mock.calls.length]).toEqual([["导出失败"], 0]);

  // A second page brings a fresh click counter and an empty list; the toasts remain, hence
  // `at(-1)` below.
  const { click, lines } = stubPage(new Blob());
  await onExportPng();
  expect([toasts().at(-1), click.mock.calls.length]).toEqual(["画布已导出为 PNG", 1]);
  const canvas = useCanvas.getState();
  const card = (name: string) => canvas.nodes.find(({ id }) => id === name) as CanvasNode;
  // Without this, two empty lists would pass as equal.
  expect(lines).not.toEqual([]);
  expect(lines).toEqual(
    visibleEdgesOf(canvas).map(({ from, to }) => edgePath(card(from), card(to))),
  );

  useCanvas.setState({ nodes: [] });
  await onExportPng();
  expect(toasts().at(-1)).toBe("画布为空，无法导出");
});
