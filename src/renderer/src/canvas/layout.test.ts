import { expect, test } from "vitest";
import type { CanvasNode } from "../../../shared/types/canvas.ts";
import type { Project } from "../../../shared/types/project.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import { layOut } from "./layout.ts";
import { placeFreeNode } from "./placement.ts";
import { buildCanvasViews } from "./projectViews.ts";
import { characterOf, sampleProject, sceneOf, shotOf } from "./sampleProject.ts";

interface Generated {
  episodes: number;
  scenes?: number;
  shots?: number;
  characters?: number;
}

function dramaOf({ episodes, scenes = 0, shots = 0, characters = 0 }: Generated): Project {
  const numbered = <T>(length: number, make: (n: number) => T) =>
    Array.from({ length }, (_, n) => make(n));
  const chapters = numbered(episodes, (episode) => {
    // No two episodes are alike.
    const own = scenes && scenes + (episode % 3);
    return newChapter({
      id: `${episode}`,
      title: "",
      order: episode,
      scenes: numbered(own, (n) => sceneOf(`${episode}-${n}`, { order: n })),
      shots: numbered(shots && own * (shots + (episode % 2)), (n) =>
        shotOf(`${episode}-${n}`, `${episode}-${n % own}`, { order: n }),
      ),
    });
  });
  const volume = { id: "v", title: "第一季", order: 1, premise: "", chapters };
  const cast = numbered(characters, (n) => characterOf(`${n}`));
  const worldbook = numbered(characters, (n) => ({ id: `${n}`, key: "", content: "" }));
  return { ...sampleProject(), volumes: [volume], characters: cast, worldbook };
}

const generate = (nodes: readonly CanvasNode[], work: Generated) =>
  layOut(buildCanvasViews(dramaOf(work), {}), nodes);
const isOwn = ({ type, placed }: CanvasNode) => type === "text" || placed === true;

function covered(nodes: readonly CanvasNode[]): string[] {
  const covers = (a: CanvasNode, b: CanvasNode) =>
    a.x < b.x + NODE_WIDTH[b.type] &&
    b.x < a.x + NODE_WIDTH[a.type] &&
    a.y < b.y + NODE_HEIGHT[b.type] &&
    b.y < a.y + NODE_HEIGHT[a.type];
  return nodes
    .flatMap((node) => nodes.filter((other) => other !== node && covers(node, other)))
    .map(({ id }) => id);
}

const bandOf = (nodes: readonly CanvasNode[], episode: number) =>
  nodes.find(({ id }) => id === `n-chapter-${episode}`)?.band ?? { x: Number.NaN, y: Number.NaN };

/** How far each note stands from the beginning of its episode. */
const distances = (nodes: readonly CanvasNode[]) =>
  Object.fromEntries(
    nodes.filter(isOwn).map(({ id, refId, x, y }) => {
      const band = bandOf(nodes, Number.parseInt(refId, 10));
      return [id, [x - band.x, y - band.y]];
    }),
  );

/** One more note beside the chapter's card, where the next cards are to come. */
function withNotes(nodes: readonly CanvasNode[], episodes: number): CanvasNode[] {
  const all = [...nodes];
  for (let episode = 0; episode < episodes; episode += 1) {
    const { x, y } = bandOf(nodes, episode);
    const size = { width: NODE_WIDTH.text, height: NODE_HEIGHT.text };
    const desired = { x: x + 364, y: y + 8 };
    const place = placeFreeNode({ nodes: all, ...size, desired });
    const id = `note-${all.length}`;
    if (place.y === desired.y) all.push({ id, type: "text", refId: `${episode}`, ...place });
  }
  return all;
}

test.each([3, 12, 100])(
  "while a drama of %i episodes is generated, notes stay beside theirs and no card covers another",
  (episodes) => {
    const steps: Generated[] = [
      { episodes },
      { episodes, characters: 4 },
      { episodes, characters: 4, scenes: 2 },
      { episodes, characters: 6, scenes: 2, shots: 3 },
      { episodes: episodes + 2, characters: 6, scenes: 3, shots: 4 },
      { episodes: episodes + 2, characters: 1, scenes: 1, shots: 1 },
    ];
    let nodes: CanvasNode[] = [];
    for (const work of steps) {
      const before = distances(nodes);
      nodes = generate(nodes, work);
      expect(covered(nodes)).toEqual([]);
      expect(distances(nodes)).toEqual(before);
      nodes = withNotes(nodes, episodes);
      expect(nodes.filter(isOwn).length).toBeGreaterThanOrEqual(episodes);
      // Opened again, everything is where it was.
      expect(generate(nodes, work)).toEqual(nodes);
    }
  },
);

test("a new episode before all others gives way to notes that stood above them", () => {
  const views = buildCanvasViews(dramaOf({ episodes: 2 }), {});
  const withoutFirst = views.filter(({ id }) => id !== "n-chapter-0");
  const note = { id: "note", type: "text", refId: "1", x: 20, y: -150 } as const;
  const nodes = layOut(views, [...layOut(withoutFirst, []), note]);
  expect(covered(nodes)).toEqual([]);
  expect(layOut(views, nodes)).toEqual(nodes);
});
