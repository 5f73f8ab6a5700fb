import { beforeEach, expect, test } from "vitest";
import type { CanvasNode, CanvasNodeData } from "../../../shared/types/canvas.ts";
import { takeTurn } from "./assistantTurn.ts";
import { openCanvas } from "./document.ts";
import * as edits from "./edits.ts";
import { dropKept, keptAfter, takeKept } from "./keptCards.ts";
import { sampleProject } from "./sampleProject.ts";
import { stepBetween, takeBack } from "./takeBack.ts";

const OWN = "雨是在后半夜停的";
let canvas: edits.EditedCanvas;
const dataOf = (id: string) => canvas.nodes.find((node) => node.id === id)?.data;
const offered = () => canvas.kept.map(({ node }) => node.data?.content);

/** As the store makes every change. */
function change(changes: Partial<edits.EditedCanvas> | null): void {
  const nodes = changes?.nodes;
  canvas = { ...canvas, ...(nodes && { kept: keptAfter(canvas, nodes) }), ...changes };
}
const write = (id: string, data: CanvasNodeData) => change(edits.typeIntoNode(canvas, id, data));
/** As if the assistant had read every card. */
const askedAbout = (nodes: readonly CanvasNode[]) => ({
  nodes,
  told: new Set(nodes.map(({ id }) => id)),
});
const answer = (op: object, asked = askedAbout(canvas.nodes)) =>
  change(takeTurn(canvas, [op], asked).changes);
const rewrite = (nodeId: string, content: string) => answer({ op: "update_node", nodeId, content });

function card(data: CanvasNodeData): string {
  change(edits.createNode(canvas, "text", { x: 2000, y: 0 }));
  const id = canvas.selectedId ?? "";
  write(id, data);
  return id;
}

beforeEach(() => {
  canvas = { ...openCanvas(sampleProject()), selectedId: null, selectedEdgeId: null };
});

test("replaced texts change places with those that came, and typing keeps nothing", () => {
  const id = card({ content: OWN });
  write(id, { content: `${OWN}。` });
  expect(canvas.kept).toEqual([]);
  rewrite(id, "灯灭了");
  expect(offered()).toEqual([`${OWN}。`]);
  change(takeKept(canvas, canvas.kept[0]?.id ?? ""));
  expect([dataOf(id)?.content, offered()]).toEqual([`${OWN}。`, ["灯灭了"]]);
  change(dropKept(canvas, canvas.kept[0]?.id ?? ""));
  expect(canvas.kept).toEqual([]);
});

test("a deleted card comes back with its links; an empty one isn't missed", () => {
  const id = card({ title: "旧稿", content: OWN });
  change(edits.addEdge(canvas, id, "n-shot-a"));
  const { nodes, extraEdges } = canvas;
  change(edits.deleteNode(canvas, id));
  const empty = card({ title: "新建文本 2" });
  change(edits.deleteNode(canvas, empty));
  expect(offered()).toEqual([OWN]);
  change(takeKept(canvas, canvas.kept[0]?.id ?? ""));
  expect(canvas).toMatchObject({ nodes, extraEdges, kept: [] });
});

test("five are kept: a model's texts and a card's older ones go before a person's", () => {
  const ids = ["甲", "乙", "丙", "丁"].map((name) => card({ content: `${name}的${OWN}` }));
  for (const id of ids) rewrite(id, "一稿");
  for (const id of ids) rewrite(id, "二稿");
  expect(offered()).toHaveLength(5);
  expect(offered().slice(0, 4)).toEqual(["甲", "乙", "丙", "丁"].map((name) => `${name}的${OWN}`));
  const [first = ""] = ids;
  for (const text of ["戊", "己", "庚"]) {
    write(first, { content: text });
    rewrite(first, "三稿");
  }
  expect(offered()).toEqual([...["乙", "丙", "丁"].map((name) => `${name}的${OWN}`), "己", "庚"]);
});

test("a turn that is taken back gives back the old text, beside it what was typed since", () => {
  const id = card({ content: OWN });
  const before = canvas;
  rewrite(id, "灯灭了");
  const turn = stepBetween(before, canvas);
  const after = canvas;
  change(takeBack(canvas, turn));
  expect([dataOf(id)?.content, offered()]).toEqual([OWN, []]);

  canvas = after;
  write(id, { content: "灯灭了。" });
  change(takeBack(canvas, turn));
  expect([dataOf(id)?.content, offered()]).toEqual([OWN, ["灯灭了。"]]);
});

test("what is typed while the assistant writes stays, and its text waits beside it", () => {
  const id = card({ title: "手记", content: "雨" });
  const asked = askedAbout(canvas.nodes);
  write(id, { content: OWN });
  answer({ op: "update_node", nodeId: id, title: "夜雨", content: "灯灭了" }, asked);
  expect(dataOf(id)).toMatchObject({ title: "夜雨", content: OWN });
  expect(canvas.kept).toMatchObject([{ isWaiting: true, node: { data: { content: "灯灭了" } } }]);

  const { changes, feedback } = takeTurn(canvas, [{ op: "delete_node", nodeId: id }], asked);
  expect([changes, feedback.warnings]).toEqual([null, ["「夜雨」你刚改过，没有删除"]]);
});
