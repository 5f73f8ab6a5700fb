import { expect, test } from "vitest";
import type { CanvasDoc } from "../../../shared/types/canvas.ts";
import { canvasDoc, followProject, openCanvas } from "./document.ts";
import { sampleProject } from "./sampleProject.ts";

const open = (canvas: object) =>
  openCanvas({ ...sampleProject(), canvas: canvas as unknown as CanvasDoc });

test("odd files open: what can't be read is left out or made up for", () => {
  const nodes = [
    null,
    { id: "n-chapter-first", type: "chapter", x: "5", y: 5, collapsed: 1 },
    { id: "n-scene-old", type: "scene" },
    { id: "", type: "text", x: 7, y: null, data: { title: 5, content: "夜", params: {} } },
    { id: "x", type: "mystery" },
  ];
  const canvas = open({ nodes, edges: {}, viewport: { x: 120, y: "?", zoom: 5 } });
  expect(canvas.nodes).toHaveLength(9);
  expect(canvas.nodes[0]).toMatchObject({ x: 324, y: 0, collapsed: true });
  const [free] = canvas.nodes.slice(-1);
  expect(free).toMatchObject({ refId: free?.id, x: 7, y: 0, data: { content: "夜", params: {} } });
  expect(canvas.views.at(-1)?.title).toBe("文本");
  expect(canvas.viewport).toEqual({ x: 120, y: 0, zoom: 2.5 });
  expect(open({ nodes: 5, viewport: { x: 0, y: 0, zoom: 1 } }).needsFit).toBe(true);
});

test("what a newer version stored beside the known fields stays", () => {
  const project = sampleProject();
  const { nodes, edges } = canvasDoc(openCanvas(project));
  const marked = <T extends object>(records: readonly T[]) =>
    records.map((record) => ({ ...record, color: "gold" }));
  const note = { id: "note", type: "text", refId: "note", x: 0, y: 900, data: { color: "gold" } };
  const saved = {
    nodes: marked([...nodes, { ...note, collapsed: false }]),
    edges: marked([...edges, { id: "e", from: "note", to: "n-shot-a", label: "引用" }]),
    viewport: { x: 5, y: 5, zoom: 1, tilt: 3 },
    kept: [],
    groups: ["雨夜"],
  };
  const canvas = open(saved);
  expect(canvasDoc({ ...canvas, ...followProject(canvas, { ...project }) })).toEqual(saved);
});

test("of the saved edges only what somebody drew becomes a link", () => {
  const edge = (from: string, to: string, fields = {}) => ({
    id: `e-${from}__${to}`,
    from,
    to,
    ...fields,
  });
  const hidden = { label: "__inkwren_hidden__" };
  const { extraEdges, hiddenEdges } = open({
    nodes: [],
    edges: [
      edge("a", "b", { label: "引用" }),
      edge("a", "b", { label: "再次" }),
      edge("n-scene-s1", "n-shot-a", hidden),
      edge("n-scene-s1", "n-shot-b", { label: "画的" }),
      edge("n-scene-s1", "n-shot-gone", { weak: false }),
      edge("n-scene-gone", "n-shot-a", hidden),
      { id: "e", from: "a" },
    ],
  });
  expect(extraEdges).toEqual([edge("a", "b", { label: "引用" })]);
  expect(hiddenEdges).toEqual(["e-n-scene-s1__n-shot-a"]);
});

test("works from before cards were marked: what was moved by hand moves with its episode only", () => {
  const at = (type: string, id: string, x: number, y: number) => ({
    id: `n-${type}-${id}`,
    type,
    x,
    y,
  });
  const note = { id: "note", type: "text", x: 40, y: 420 };
  const { nodes } = open({
    nodes: [
      at("chapter", "first", 0, 0),
      // Both were dragged.
      at("scene", "s1", 700, 20),
      at("shot", "a", 688, 231),
      at("chapter", "later", 0, 192),
      note,
    ],
    viewport: { x: 0, y: -200, zoom: 1 },
  });
  const places = Object.fromEntries(nodes.map(({ id, x, y }) => [id, [x, y]]));
  expect(places).toMatchObject({
    "n-chapter-first": [324, 0],
    "n-scene-s1": [1024, 20],
    "n-scene-s2": [688, 440],
    "n-chapter-later": [324, 616],
    note: [364, 844],
  });
});

test("the saved layout is out of date as soon as it doesn't go with the project", () => {
  const { nodes, isOutdated } = open({});
  const shown = (changed: object[]) => open({ nodes: changed }).isOutdated;
  const stranger = { id: "n-shot-x", type: "shot" };
  expect(isOutdated).toBe(true);
  expect(shown([...nodes])).toBe(false);
  expect(shown(nodes.slice(1))).toBe(true);
  expect(shown([...nodes, stranger])).toBe(true);
  expect(shown([...nodes, { id: "free", type: "text", x: 2000, y: 0 }])).toBe(false);
});
