import { expect, test } from "vitest";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { Scene } from "../../../shared/types/project.ts";
import { toCharacterCard } from "../records.ts";
import { chapterOf, reloadChapter, startTestBed, storeProject, volumeOf } from "../testBed.ts";
import { sceneResolver } from "./sceneShots.ts";

const first = sceneOf(1, "祠堂受辱");
const second = sceneOf(2, "石阶3号");

function sceneOf(order: number, title: string): Scene {
  return {
    id: `sc${order}x`,
    order,
    title,
    location: "",
    timeOfDay: "",
    synopsis: "",
    characterIds: [],
  };
}

test("an episode becomes scenes, and its scenes become shots", async () => {
  const { run } = await startTestBed();
  const cast = ["苏尘", "阿凌"].map((name) =>
    toCharacterCard({
      name,
      aliases: name === "阿凌" ? ["苏凌"] : [],
      role: "supporting",
      profile: "",
      appearance: "",
      variations: [],
      statusNotes: "",
    }),
  );
  const volumes = [volumeOf("v", [chapterOf("a", { content: "剧本", status: "reviewed" })])];
  const project = await storeProject("short_drama", { volumes, characters: cast });
  const request = { projectId: project.id, targetId: "a" };

  const split = await run({ ...request, kind: "episode-scenes" });
  expect(split.result.message).toBe("已拆分 2 场。");
  expect(split.result.text).toMatch(/^场1《祠堂受辱》｜家族祠堂·夜\n {2}苏尘当众/);
  const { scenes } = reloadChapter(project, "a");
  expect(scenes[1]?.characterIds).toEqual(cast.map(({ id }) => id));

  const shot = await run({ ...request, kind: "scene-shots" });
  expect(shot.result.message).toBe("已生成 3 个镜头/分格。");
  expect(shot.result.text.split("\n")[2]).toBe("镜3[场2] MS/tracking live｜苏尘一步步走下石阶｜3s");
  const { shots } = reloadChapter(project, "a");
  expect(shots.map(({ order, sceneId }) => [order, sceneId])).toEqual([
    [1, scenes[0]?.id],
    [2, scenes[0]?.id],
    [3, scenes[1]?.id],
  ]);

  await run({ ...request, kind: "episode-scenes", overwrite: true });
  const again = reloadChapter(project, "a");
  expect(again).toMatchObject({ status: "reviewed", shots });
  expect(again.scenes[0]?.id).not.toBe(scenes[0]?.id);
});

test("panels of a comic are images, and lost ones leave no gap", async () => {
  const shots = [{ scene: 9 }, { scene: "1", camera: "tilt" }, { scene: 2, mediaType: "video" }];
  const { run } = await startTestBed(() => JSON.stringify({ shots }));
  const chapter = chapterOf("a", { scenes: [first, second] });
  const project = await storeProject("comic_drama", { volumes: [volumeOf("v", [chapter])] });
  await run({ kind: "scene-shots", projectId: project.id, targetId: "a" });
  expect(reloadChapter(project, "a").shots).toMatchObject([
    { order: 1, sceneId: first.id, cameraMovement: "tilt", mediaType: "image" },
    { order: 2, sceneId: second.id, mediaType: "video" },
  ]);
});

test("what is missing or already there is refused before the model is asked", async () => {
  const { run, asked } = await startTestBed();
  const scenes = [first, second];
  const shots = [{}, {}, {}] as never;
  const project = await storeProject("short_drama", {
    volumes: [
      volumeOf("v", [chapterOf("empty"), chapterOf("full", { content: "剧本", scenes, shots })]),
    ],
  });
  const cases: [kind: PipelineKind, targetId: string, message: string][] = [
    ["episode-scenes", "empty", "该章节缺少剧本/提纲内容，请先生成正文或提纲。"],
    ["episode-scenes", "full", "该集已有 2 场拆分；如需重拆，请确认覆盖（overwrite）。"],
    ["scene-shots", "empty", "该章节尚未拆场，请先执行 episode-scenes。"],
    ["scene-shots", "full", "该章节已有 3 个镜头/分格；如需重拆，请确认覆盖（overwrite）。"],
  ];
  for (const [kind, targetId, message] of cases) {
    const { result } = await run({ kind, projectId: project.id, targetId });
    expect(result.message).toBe(message);
  }
  expect(asked).toEqual([]);
});

test("a shot names its scene by number, id, title or number in words", () => {
  const resolve = sceneResolver([first, second]);
  expect([1, second.id, " 受辱 ", "第2场", "3", "", "1-2", 0, 1.5, null].map(resolve)).toEqual([
    first.id,
    second.id,
    first.id,
    second.id,
    second.id,
    first.id,
    null,
    null,
    null,
    null,
  ]);
});
