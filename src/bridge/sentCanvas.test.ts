import { expect, test } from "vitest";
import type { ToCore } from "./messages.ts";
import { coreCanvas, pageCanvas } from "./sentCanvas.ts";

const card = (id: string, x = 0) => ({ id, data: { title: "雨".repeat(50), x } });
const save = (nodes: unknown, edges: unknown = []): ToCore => ({
  id: 1,
  operation: "projects.update",
  args: { 0: "p", 1: { canvas: { nodes, edges, viewport: { zoom: 1 } } }, 2: { quiet: true } },
});

function openBridge() {
  const page = pageCanvas();
  const core = coreCanvas();
  const write = (message: ToCore) => JSON.stringify(page.pack(message));
  const read = (json: string) => core.unpack(JSON.parse(json));
  return { page, write, read };
}

test("a card crosses the bridge when it is new or changed, and every save arrives whole", () => {
  const { page, write, read } = openBridge();
  const cards = Array.from({ length: 1000 }, (_, n) => card(`n${n}`));
  const edges = [{ id: "e" }];
  const first = save(cards, edges);
  expect(read(write(first))).toEqual(first);
  const changes = [cards.with(500, card("n500", 9)), cards.slice(3).reverse(), [], cards];
  for (const nodes of changes) {
    const json = write(save(nodes, [...edges, { id: "new" }]));
    expect(read(json)).toEqual(save(nodes, [...edges, { id: "new" }]));
  }
  expect(write(save(cards, edges)).length).toBeLessThan(300);
  expect(() => Object.assign(cards[0]?.data ?? {}, { title: "" })).toThrow();

  // A save that the core never got: it says so, and has everything the next time.
  const lost = card("lost");
  write(save([...cards, lost]));
  const late = save([card("new"), lost]);
  expect(() => read(write(late))).toThrow("再试一次");
  page.hear({ id: 1, error: "画布没有完整送达，请再试一次" });
  expect(read(write(late))).toEqual(late);
});

test("what is left of former states is forgotten in time", () => {
  const { write, read } = openBridge();
  const lengths = Array.from({ length: 30 }, (_, n) => {
    const message = save(Array.from({ length: 1000 }, (_, place) => card(`${place}`, n)));
    const json = write(message);
    expect(read(json)).toEqual(message);
    return JSON.parse(json).canvas.known;
  });
  expect(lengths.filter((known) => known === 0).length).toBeGreaterThan(1);
});

test("anything else stays as it is", () => {
  const { write, read } = openBridge();
  const others = [
    save("none"),
    save([1, null]),
    { id: 2, operation: "projects.update", args: { 0: "p", 1: { canvas: null } } },
    { id: 3, operation: "canvas.chat", args: { 0: { canvas: { nodes: [card("a")], edges: [] } } } },
  ];
  for (const message of others) expect(read(write(message))).toEqual(message);
});
