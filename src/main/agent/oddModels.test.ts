import { expect, test } from "vitest";
import type { PipelineKind } from "../../shared/types/pipeline.ts";
import type { MockReply } from "../selfcheck/mockLlm.ts";
import { toScene } from "./records.ts";
import { chapterOf, reload, startTestBed, storeProject, volumeOf } from "./testBed.ts";

const LISTS: PipelineKind[] = [
  "outline",
  "characters",
  "worldbook",
  "volume-outline",
  "episode-scenes",
  "scene-shots",
];

/** A list of three that is still open; each kind finds its records in it. */
function listFrom(first: number): string {
  const names = [first, first + 1, first + 2].map((place) => `第${place}个`);
  const records = names.map((name) => ({ name, key: name, title: name, action: name, scene: 1 }));
  return JSON.stringify(records).slice(0, -1);
}

const nothing = { location: "", timeOfDay: "", synopsis: "", characterIds: [], characterNames: [] };
const scene = toScene({ title: "码头", ...nothing }, 1);

test.each<[string, (request: number) => MockReply, number]>([
  ["is cut off each time", (request) => ({ cutOff: listFrom(3 * request) }), 9],
  ["never closes its list", (request) => listFrom(3 * request), 9],
  ["repeats itself", () => ({ cutOff: listFrom(1) }), 3],
  ["begins anew", (request) => (request > 1 ? `${listFrom(1)}]` : { cutOff: listFrom(1) }), 3],
  [
    "says that it is done",
    (request) => (request > 1 ? "已经写完了。" : { cutOff: listFrom(1) }),
    3,
  ],
  ["dies in the middle", (request) => (request > 1 ? { status: 402 } : { begun: listFrom(1) }), 3],
])("a model that %s is asked a few times, and what has come is there", async (_, reply, count) => {
  const { run, asked } = await startTestBed(() => reply(asked.length));
  const chapter = chapterOf("a", { content: "两人在码头说了一夜的话。", scenes: [scene] });
  for (const kind of LISTS) {
    const project = await storeProject("short_drama", {
      volumes: [volumeOf("v", [chapter], { premise: "" }), volumeOf("plan", [], { premise: "" })],
      target: { volumes: 9, chaptersPerVolume: 9, wordsPerChapter: 2000 },
    });
    asked.length = 0;
    const targetId = kind === "volume-outline" ? "plan" : "a";
    await run({ kind, projectId: project.id, targetId, overwrite: true });
    const { artifacts: _, ...work } = reload(project);
    const made = new Set(JSON.stringify(work).match(/第\d+个/g));
    expect([kind, made.size, asked.length <= 4]).toEqual([kind, count, true]);
  }
});
