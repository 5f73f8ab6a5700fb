/*
 * Measures the canvas of a very long drama: building it, moving a card, applying an assistant's
 * answer and saving it. The drama, its open canvas and the answer are made once, as the module
 * loads, so that the rows for the later steps time only their own work. The first three rows run
 * in this process through `here`; the last puts the drama into the app and watches the page's
 * frames.
 */
import { takeTurn } from "../../src/renderer/src/canvas/assistantTurn.ts";
import { canvasDoc, openCanvas } from "../../src/renderer/src/canvas/document.ts";
import { moveNode } from "../../src/renderer/src/canvas/edits.ts";
import {
  characterOf,
  sampleProject,
  sceneOf,
  shotOf,
} from "../../src/renderer/src/canvas/sampleProject.ts";
import type { Project } from "../../src/shared/types/project.ts";
import { newChapter } from "../../src/shared/work/newChapter.ts";
import type { App } from "../window/launch.ts";
import type { Row } from "./rows.ts";

const characters = Array.from({ length: 20 }, (_, n) => characterOf(`char_${n}`));

/** Three of them, others each time. */
function cast(n: number): string[] {
  // Steps of 7 through 20 characters: 0 gives the numbers 0, 5 and 10, 1 gives 7, 12 and 17, and 2
  // wraps round to 14, 19 and 4. The three always differ, and the same cast returns after 20.
  return [0, 5, 10].map((step) => characters[(n * 7 + step) % characters.length]?.id ?? "");
}

/** 200 episodes, 1,000 scenes and 5,000 shots: with the characters 6,220 cards and 24,000 edges. */
function longDrama(): Project {
  const chapters = Array.from({ length: 200 }, (_, episode) => {
    const scenes = Array.from({ length: 5 }, (_, n) =>
      sceneOf(`sc_${episode}_${n}`, { order: n + 1, characterIds: cast(episode + n) }),
    );
    // The shots go round the five scenes, so each scene gets five: 0, 5, 10, 15 and 20 belong to
    // scene 0.
    const shots = Array.from({ length: 25 }, (_, n) =>
      shotOf(`shot_${episode}_${n}`, `sc_${episode}_${n % 5}`, {
        order: n + 1,
        actionSummary: "他推开塔门，雨声涌进来",
        characterIds: cast(episode + n),
      }),
    );
    const title = `第${episode + 1}集`;
    return newChapter({ id: `ch_${episode}`, title, order: episode + 1, scenes, shots });
  });
  const volume = { id: "v", title: "第一季", order: 1, premise: "", chapters };
  // The sample gives the remaining fields; its own characters and volumes are replaced.
  return { ...sampleProject(), characters, volumes: [volume] };
}

const drama = longDrama();
const canvas = { ...openCanvas(drama), selectedId: null, selectedEdgeId: null };
const lastNode = canvas.nodes.at(-1)?.id ?? "";

/** An answer that makes 40 nodes and links each of them. */
const answer = canvas.nodes.slice(0, 40).flatMap(({ id }, n) => [
  { op: "create_node", type: "storyboard", title: `分镜${n}`, content: "雨夜的灯塔" },
  { op: "add_edge", from: `分镜${n}`, to: id },
]);

/** The canvas's model needs no page: it runs here, on the same engine. */
function here(work: () => unknown): Row["measure"] {
  return async () => {
    const started = performance.now();
    // What `work` answers is dropped, and a promise wouldn't be waited for, so it has to be
    // synchronous to be measured whole.
    work();
    return performance.now() - started;
  };
}

/** The longest frame of the page while it saves the canvas. */
function frameOfSave({ page }: App): Promise<number> {
  return page.evaluate(async () => {
    const { drama } = window as unknown as { drama: { id: string; canvas: Project["canvas"] } };
    let longest = 0;
    let last = performance.now();
    let isSaved = false;
    const save = () => api.projects.update(drama.id, { canvas: drama.canvas }, { quiet: true });
    // Asked for before the loop asks for its own frame, so in that frame the save starts first,
    // and the time its call holds the page up falls between two readings of the clock.
    requestAnimationFrame(() =>
      save().then(() => {
        isSaved = true;
      }),
    );
    while (!isSaved) {
      await new Promise(requestAnimationFrame);
      longest = Math.max(longest, performance.now() - last);
      last = performance.now();
    }
    return longest;
  });
}

export const LARGE_CANVAS_ROWS: Row[] = [
  {
    title: "200 集、5000 个镜头的画布：卡片、连线和布局（目标 150）",
    measure: here(() => openCanvas(drama)),
  },
  {
    title: "　移动一个节点（目标 10）",
    measure: here(() => moveNode(canvas, lastNode, { x: 1, y: 2 })),
  },
  {
    title: "　应用助手一轮的 80 条操作（目标 10）",
    measure: here(() => takeTurn(canvas, answer)),
  },
  {
    title: "　保存它，页面最长的一帧",
    async prepare({ page }) {
      // `create` gives the project an id of its own, so the drama's is left out; `frameOfSave`
      // saves under the new one.
      const { id: _, ...fields } = drama;
      await page.evaluate(
        async (project, doc) => {
          const { kind, title, premise } = project;
          const { id } = await api.projects.create({ kind, title, premise, target: {} });
          await api.projects.update(id, project);
          Object.assign(window, { drama: { id, canvas: doc } });
        },
        fields,
        canvasDoc(canvas),
      );
    },
    measure: frameOfSave,
  },
];
