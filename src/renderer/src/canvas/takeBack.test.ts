import { expect, test } from "vitest";
import { newChapter } from "../../../shared/work/newChapter.ts";
import { takeTurn } from "./assistantTurn.ts";
import { followProject, openCanvas } from "./document.ts";
import type { EditedCanvas } from "./edits.ts";
import * as edits from "./edits.ts";
import { sampleProject, sceneOf, shotOf } from "./sampleProject.ts";
import { type CanvasStep, stepBetween, takeBack, takesWriting } from "./takeBack.ts";

type Change = (canvas: EditedCanvas) => Partial<EditedCanvas> | null;

const project = sampleProject();
let canvas: EditedCanvas = { ...openCanvas(project), selectedId: null, selectedEdgeId: null };
const note = (title: string) => canvas.nodes.find(({ data }) => data?.title === title);
const idOf = (title: string) => note(title)?.id ?? "";
const placeOf = (id: string) => {
  const node = canvas.nodes.find((one) => one.id === id);
  return [node?.x, node?.y, node?.placed];
};

function change(make: Change): CanvasStep {
  const before = canvas;
  canvas = { ...canvas, ...make(canvas) };
  return stepBetween(before, canvas);
}

test("a turn of the assistant is taken back, and nothing that a hand has done since", () => {
  for (const [title, x] of [
    ["手记", 2000],
    ["旧稿", 2400],
  ] as const) {
    change((now) => edits.createNode(now, "text", { x, y: 0 }));
    change((now) => edits.updateNodeData(now, now.selectedId ?? "", { title }));
  }
  const turn = change((now) => {
    const ops = [
      { op: "create_node", type: "text", title: "新点子", x: 3000, y: 0 },
      { op: "add_edge", from: "新点子", to: "n-shot-a" },
      { op: "move_node", nodeId: "n-scene-s2", x: 1800, y: 500 },
      { op: "move_node", nodeId: "n-shot-a", x: 1500, y: 300 },
      {
        op: "update_node",
        nodeId: "手记",
        content: "助手写的",
        patch: { data: { note: "助手的备注" } },
      },
      { op: "update_node", nodeId: "n-shot-b", patch: { collapsed: true } },
      { op: "delete_node", nodeId: "旧稿" },
      { op: "delete_edge", from: "n-chapter-first", to: "n-scene-s1" },
    ];
    return takeTurn(now, ops).changes;
  });
  expect(takesWriting(canvas.nodes, turn)).toBe(false);

  change((now) => edits.moveNode(now, "n-shot-a", { x: 1600, y: 310 }));
  change((now) => edits.moveNode(now, "n-scene-s1", { x: 900, y: -300 }));
  change((now) => edits.updateNodeData(now, idOf("手记"), { content: "自己写的" }));
  change((now) => edits.toggleCollapsed(now, "n-chapter-first"));
  change((now) => edits.addEdge(now, idOf("手记"), "n-shot-b"));
  change((now) => edits.addEdge(now, idOf("新点子"), "n-shot-b"));
  change((now) => edits.deleteEdge(now, "e-n-scene-s1__n-shot-a"));
  change((now) => edits.createNode(now, "text", { x: 2000, y: 400 }));
  change((now) => edits.updateNodeData(now, idOf("新点子"), { content: "自己写的" }));
  expect(takesWriting(canvas.nodes, turn)).toBe(true);

  // A run ends meanwhile: the first episode grows by a scene, and the second one makes room.
  const [volume] = project.volumes;
  const [later, first] = volume?.chapters ?? [];
  if (!volume || !later || !first) throw new Error("the sample has two episodes");
  const scenes = [...first.scenes, sceneOf("s3", { order: 3 })];
  const shots = [...first.shots, shotOf("c", "s3")];
  const chapters = [later, newChapter({ ...first, scenes, shots })];
  change((now) => followProject(now, { ...project, volumes: [{ ...volume, chapters }] }));

  change((now) => takeBack(now, turn));
  expect(note("新点子")).toBeUndefined();
  expect(note("旧稿")).toMatchObject({ x: 2400, y: 0 });
  expect(note("手记")?.data).toMatchObject({ content: "自己写的", note: "" });
  expect(note("新建文本")).toBeDefined();
  expect(placeOf("n-scene-s2")).toEqual([688, 440, false]);
  expect(placeOf("n-shot-a")).toEqual([1600, 310, true]);
  expect(placeOf("n-scene-s1")).toEqual([900, -300, true]);
  expect(canvas.collapsed).toEqual({ "n-chapter-first": true });
  expect(canvas.extraEdges.map(({ from, to }) => [from, to])).toEqual([[idOf("手记"), "n-shot-b"]]);
  expect(canvas.hiddenEdges).toEqual(["e-n-scene-s1__n-shot-a"]);
});

test("what a new layout has moved, and a deleted node with its links, come back", () => {
  const before = canvas;
  const layout = change(edits.relayout);
  expect(placeOf("n-scene-s1")).toEqual([688, 0, false]);
  const deletion = change((now) => edits.deleteNode(now, idOf("手记")));
  expect(canvas.extraEdges).toEqual([]);
  change((now) => takeBack(now, layout));
  change((now) => takeBack(now, deletion));
  expect(canvas.nodes).toEqual(before.nodes);
  expect(canvas.extraEdges).toEqual(before.extraEdges);
});

test("cards that the assistant has moved into another episode go back at once", () => {
  canvas = { ...openCanvas(project), selectedId: null, selectedEdgeId: null };
  const { nodes } = canvas;
  const ops = [
    { op: "move_node", nodeId: "n-scene-s1", x: 600, y: 400 },
    { op: "move_node", nodeId: "n-shot-a", x: 600, y: 900 },
  ];
  const turn = change((now) => takeTurn(now, ops).changes);
  change((now) => takeBack(now, turn));
  expect(canvas.nodes).toEqual(nodes);
});

test("an address is marked for as long as it is a model's", () => {
  change((now) => edits.createNode(now, "image", { x: 4000, y: 0 }));
  const id = canvas.selectedId ?? "";
  const address = () => {
    const data = canvas.nodes.find((node) => node.id === id)?.data;
    return [data?.url, Boolean(data?.urlFromModel)];
  };
  const byHand = (url: string) => change((now) => edits.updateNodeData(now, id, { url }));
  const byModel = (url: string) =>
    change((now) => takeTurn(now, [{ op: "update_node", nodeId: id, url }]).changes);

  byHand("https://a/own.png");
  const first = byModel("https://b/1.png");
  expect(address()).toEqual(["https://b/1.png", true]);
  const second = byModel("https://b/2.png");
  // The same address, typed by the creator.
  byHand("https://b/2.png");
  expect(address()).toEqual(["https://b/2.png", false]);
  change((now) => takeBack(now, second));
  expect(address()).toEqual(["https://b/1.png", true]);
  change((now) => takeBack(now, first));
  expect(address()).toEqual(["https://a/own.png", false]);
  byModel("https://a/own.png");
  expect(address()).toEqual(["https://a/own.png", false]);
});
