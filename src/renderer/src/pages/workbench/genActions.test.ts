import { expect, test } from "vitest";
import type { PipelineKind } from "../../../../shared/types/pipeline.ts";
import type { Chapter, Project, ProjectKind, Volume } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { restFrom } from "../../../../shared/work/unfinishedRun.ts";
import { replacedByRun } from "../../stores/pipelines/replacedByRun.ts";
import { groupsFor, requestFor, whatIsMissing } from "./genActions.ts";

const chapter = newChapter({ id: "c2", title: "第2章", order: 2, beats: ["登岛"] });
const project = {
  id: "p",
  kind: "novel",
  target: { volumes: 2, chaptersPerVolume: 1, wordsPerChapter: 2500 },
  volumes: [
    { id: "v1", chapters: [] as Chapter[] },
    { id: "v2", chapters: [chapter] },
  ],
} as Project;
const actionsOf = (kind: ProjectKind) => groupsFor(kind).flatMap(({ actions }) => actions);

test("each action works on its own record, and the model travels along", () => {
  const targets = actionsOf("comic_drama").map((action) => {
    const { targetId, model } = requestFor(action.kind, project, chapter, "m");
    expect(model).toBe("m");
    return `${action.kind} ${targetId}`;
  });
  expect(targets).toEqual([
    "outline v1",
    "characters v1",
    "worldbook v1",
    "volume-outline v2",
    "chapter-draft c2",
    "summary c2",
    "episode-scenes c2",
    "scene-shots c2",
    "chapter-review c2",
  ]);
  expect(requestFor("outline", { ...project, volumes: [] }, null, null)).toEqual({
    kind: "outline",
    projectId: "p",
  });
});

test("a novel has no visual actions; shots need scenes, a text a plan, the rest a chapter", () => {
  expect(groupsFor("novel").map(({ id, actions }) => [id, actions.length])).toEqual([
    ["text", 6],
    ["review", 1],
  ]);
  const missing = (open: Chapter | null, kind: ProjectKind = "short_drama") => {
    const volumes = [{ id: "v", chapters: open ? [open] : [] }] as Volume[];
    return actionsOf("short_drama").flatMap((action) => {
      const reason = whatIsMissing(action, { ...project, kind, volumes }, open);
      return reason ? [{ kind: action.kind, reason }] : [];
    });
  };
  const blocked = (open: Chapter | null) => missing(open).map(({ kind }) => kind);
  expect(blocked(null)).toHaveLength(6);
  expect(blocked(chapter)).toEqual(["summary", "scene-shots", "chapter-review"]);
  expect(blocked({ ...chapter, content: "雨停了。", scenes: [{}] } as Chapter)).toEqual([
    "volume-outline",
  ]);
  expect(blocked({ ...chapter, beats: [] })).toEqual([
    ...["chapter-draft", "summary", "episode-scenes", "scene-shots", "chapter-review"],
  ]);

  // Plans leave out what is written: none of them leads to a new text.
  const written = { ...chapter, beats: [], content: "雨停了。" };
  const reasons = (kind: ProjectKind) => missing(written, kind).map(({ reason }) => reason);
  expect(reasons("novel").slice(0, 2)).toEqual([
    expect.stringContaining("没有要规划的"),
    expect.stringContaining("请先到「章纲规划」写上梗概"),
  ]);
  expect(reasons("short_drama")[1]).toContain("请到「剧本编剧」");

  // Nor do they add beats to a synopsis of one's own.
  const split = missing({ ...chapter, beats: [], synopsis: "登岛" }).find(
    ({ kind }) => kind === "episode-scenes",
  );
  expect(split?.reason).toContain("请先写出本章正文");
});

test("only a run that takes the place of something asks first, and says of what", () => {
  const ask = (kind: PipelineKind, fields: Partial<Chapter>, how = {}, work = project) => {
    const open = { ...chapter, ...fields };
    const volume = { id: "v", title: "雾起", chapters: [open] } as Volume;
    const targetId = kind === "volume-outline" ? volume.id : open.id;
    const target = { ...project.target, chaptersPerVolume: 3 };
    const asks = replacedByRun[kind];
    return asks?.({ targetId, ...how }, { ...work, target, volumes: [volume] });
  };
  const question = (kind: PipelineKind, fields: Partial<Chapter>, resume = false) =>
    ask(kind, fields, { resume })?.desc;
  const bookQuestion = (premise: string) =>
    replacedByRun.outline?.({}, { ...project, volumes: [{ premise } as Volume] })?.desc;
  expect(bookQuestion("（待生成大纲）")).toBeUndefined();
  expect(bookQuestion("登岛寻父")).toMatch(/^已有 1 卷写好梗概/);
  expect(question("volume-outline", { beats: [] })).toBeUndefined();
  expect(question("volume-outline", { beats: [], synopsis: "登岛" })).toBe(
    "自己写了梗概的 1 章原样留下，另外新增 2 章。",
  );
  expect(question("volume-outline", {})).toBe("已有的 1 章会换成新的提纲，另外新增 2 章。");
  // Only what is missing can be planned alone, and then replaces nothing.
  expect(ask("volume-outline", {})?.other).toBe("只规划缺少的 2 章");
  const drama = { ...project, kind: "short_drama" } as const;
  expect(ask("volume-outline", { beats: [], synopsis: "登岛" }, {}, drama)?.desc).toBe(
    "自己写了梗概的 1 集原样留下，另外新增 2 集。",
  );
  expect(question("volume-outline", {}, true)).toBeUndefined();
  expect(ask("volume-outline", {}, { resume: true, overwrite: true })).not.toBeNull();
  const scenes = [{}, {}] as Chapter["scenes"];
  expect(question("volume-outline", { scenes })).toContain("场次与镜头一并换掉");
  const shots = [{}] as Chapter["shots"];
  expect(question("episode-scenes", { scenes, shots })).toBe(
    "本集已有 2 场和 1 个镜头，重新拆场会覆盖它们。",
  );
  expect(question("scene-shots", { scenes })).toBeUndefined();
  expect(question("scene-shots", { shots })).toContain("1 个镜头");
  const restOfShots = restFrom(chapter, "", { next: 1, before: 1 });
  expect(question("scene-shots", { shots, restOfShots })).toContain("接着生成");
  expect(question("scene-shots", { shots, restOfShots }, true)).toBeUndefined();
  expect(question("scene-shots", { shots }, true)).toContain("1 个镜头");
  expect(question("chapter-draft", { content: "雨停了。" })).toBeUndefined();
});
