import { beforeEach, expect, test } from "vitest";
import type { CanvasNode, CanvasNodeData } from "../../../shared/types/canvas.ts";
import type { Project } from "../../../shared/types/project.ts";
import { takeTurn } from "./assistantTurn.ts";
import { canvasDoc, openCanvas } from "./document.ts";
import * as edits from "./edits.ts";
import { dropKept, keptAfter, offeredCards, takeKept } from "./keptCards.ts";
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
const answer = (ops: object[], asked = askedAbout(canvas.nodes)) =>
  change(takeTurn(canvas, ops, asked).changes);
const rewrite = (nodeId: string, content: string) =>
  answer([{ op: "update_node", nodeId, content }]);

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

test("two deleted cards come back with the link between them, in any order", () => {
  const [first, second] = [card({ content: OWN }), card({ content: "灯灭了" })];
  change(edits.addEdge(canvas, first, second));
  const { extraEdges } = canvas;
  for (const id of [first, second]) change(edits.deleteNode(canvas, id));
  for (const id of [first, second]) {
    change(takeKept(canvas, canvas.kept.find(({ node }) => node.id === id)?.id ?? ""));
  }
  expect(canvas).toMatchObject({ extraEdges, kept: [] });
});

test("what one turn rewrote and deleted comes back by one line, and goes by one", () => {
  const ids = Array.from({ length: 24 }, (_, n) => card({ content: `${n}：${OWN}` }));
  const [deleted = "", ...others] = ids;
  rewrite(deleted, "一稿");
  const contents = () => ids.map((id) => dataOf(id)?.content);
  const before = contents();
  answer([
    ...others.map((nodeId) => ({ op: "update_node", nodeId, content: "夜景" })),
    { op: "delete_node", nodeId: deleted },
  ]);
  const [line = [], ...further] = offeredCards(canvas);
  expect([line.length, further]).toEqual([24, []]);

  change(takeKept(canvas, line[5]?.id ?? ""));
  expect(contents()).toEqual(before);
  expect(offered()).toEqual([`0：${OWN}`, ...Array(23).fill("夜景")]);
  change(dropKept(canvas, canvas.kept[5]?.id ?? ""));
  expect(offered()).toEqual([`0：${OWN}`]);
});

test("a deleted card comes back as it was, though older texts of it are a person's", () => {
  const id = card({ title: "手记", content: OWN });
  rewrite(id, "灯灭了");
  change(edits.deleteNode(canvas, id));
  const [[line] = []] = offeredCards(canvas);
  change(takeKept(canvas, line?.id ?? ""));
  expect([dataOf(id)?.content, offered()]).toEqual(["灯灭了", [OWN]]);
});

test("what an older version kept is offered, the newest first", () => {
  const [first, second] = ["甲", "乙"].map((name) => card({ content: name }));
  const kept = [first, second, second].map((id = "", n) => {
    const node = canvas.nodes.find((each) => each.id === id);
    return { id: `${n}`, node: { ...node, data: { content: `旧${n}` } }, links: [] };
  });
  const project = sampleProject();
  const stored = { ...canvasDoc(canvas), kept } as Project["canvas"];
  canvas = { ...canvas, ...openCanvas({ ...project, canvas: stored }) };
  expect(offeredCards(canvas).map(([one]) => one?.id)).toEqual(["2", "0"]);
  for (const id of ["2", "1", "0"]) change(takeKept(canvas, id));
  expect([first, second].map((id = "") => dataOf(id)?.content)).toEqual(["旧0", "旧1"]);
  expect(canvasDoc(canvas).kept?.toReversed()).toEqual(canvas.kept);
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
  answer([{ op: "update_node", nodeId: id, title: "夜雨", content: "灯灭了" }], asked);
  expect(dataOf(id)).toMatchObject({ title: "夜雨", content: OWN });
  expect(canvas.kept).toMatchObject([{ isWaiting: true, node: { data: { content: "灯灭了" } } }]);

  const { changes, feedback } = takeTurn(canvas, [{ op: "delete_node", nodeId: id }], asked);
  expect([changes, feedback.warnings]).toEqual([null, ["「夜雨」你刚改过，没有删除"]]);
});
