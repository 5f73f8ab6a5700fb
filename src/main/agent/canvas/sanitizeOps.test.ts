import { expect, test } from "vitest";
import { sanitizeCanvasOps } from "./sanitizeOps.ts";

const long = "长".repeat(2500);

test.each<[string, Record<string, unknown>, Record<string, unknown> | null]>([
  [
    "bounds texts and rounds places",
    { op: "create_node", type: "text", title: ` ${long}`, url: long, x: 60_000.5, y: "-12.5" },
    { title: long.slice(0, 199), type: "text", url: long.slice(0, 2000), x: 60_001, y: -12 },
  ],
  [
    "makes no node of the project's",
    { op: "create_node", type: "chapter", title: "序\u0007\n章", content: "", model: "", x: "3px" },
    { type: "text", title: "序\n章", content: "" },
  ],
  ["needs a type", { op: "create_node", type: "note", title: "记" }, null],
  ["needs a title", { op: "create_node", type: "text", title: " " }, null],
  [
    "takes a content whole",
    { op: "update_node", nodeId: "a", content: long.repeat(3) },
    { nodeId: "a", content: long.repeat(3) },
  ],
  [
    "keeps an empty title and content of an update",
    { op: "update_node", nodeId: " a ", title: "", content: "", model: "m" },
    { nodeId: "a", title: "", content: "" },
  ],
  [
    "puts note and fold into the patch",
    {
      op: "update_node",
      nodeId: "a",
      note: "新",
      collapsed: false,
      patch: { data: { note: "旧", status: "done", id: 1 }, collapsed: true },
    },
    { nodeId: "a", patch: { data: { note: "新", status: "done" }, collapsed: false } },
  ],
  [
    "keeps an empty patch of data",
    { op: "update_node", nodeId: "a", patch: { data: {} } },
    { nodeId: "a", patch: { data: {} } },
  ],
  [
    "drops a patch of nothing",
    { op: "update_node", nodeId: "a", patch: { x: 1 } },
    { nodeId: "a" },
  ],
  ["needs both coordinates", { op: "move_node", nodeId: "a", x: 1, y: null }, null],
  [
    "takes a call with its arguments, its own fields first",
    { name: "move_node", args: { nodeId: "a", x: 1, y: 2 }, x: 3 },
    { op: "move_node", nodeId: "a", x: 3, y: 2 },
  ],
  [
    "takes names in other letters",
    { op: "move_node", node_id: "a", X: 1, y: 2 },
    { nodeId: "a", x: 1, y: 2 },
  ],
  ["links no node with itself", { op: "add_edge", from: "a", to: "a " }, null],
  ["needs both ends", { op: "delete_edge", from: "a" }, null],
  ["takes an edge's id", { op: "delete_edge", edgeId: "e", from: "a" }, { edgeId: "e", from: "a" }],
  ["knows six names", { op: "drop_table", name: "delete_node", nodeId: "a" }, null],
])("%s", (_, entry, op) => {
  const expected = op ? [{ op: entry.op, ...op }] : [];
  expect(sanitizeCanvasOps([entry])).toEqual(expected);
});

test("only the first 80 entries count, valid or not", () => {
  const valid = { op: "delete_node", nodeId: "a" };
  expect(sanitizeCanvasOps([...Array(79).fill("?"), valid, valid])).toEqual([valid]);
  expect(sanitizeCanvasOps({ 0: valid })).toEqual([]);
});
