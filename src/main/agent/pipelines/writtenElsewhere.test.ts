import { expect, test } from "vitest";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project } from "../../../shared/types/project.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";
import type { MockReply } from "../../selfcheck/mockLlm.ts";
import { updateChapter, updateProject } from "../../services/projects/projects.ts";
import { parseCharacters } from "../parsers.ts";
import { toCharacterCard, toContinuityEntry } from "../records.ts";
import { reload, reloadChapter, startTestBed, storeProject, volumeOf } from "../testBed.ts";

// Works whose texts were pasted: no chapter has a synopsis, a summary or beats.

const TARGET = { volumes: 1, chaptersPerVolume: 30, wordsPerChapter: 2000 };

function pasted(order: number, content: string): Chapter {
  return newChapter({ id: `c${order}`, title: `第${order}章`, order, content });
}

function storeNovel(): Promise<Project> {
  const chapters = Array.from({ length: 42 }, (_, place) => {
    const opening = place === 38 ? "柳三更推门进来。" : "雨还在下。";
    const ending = place === 39 ? "潮退了。" : "";
    return pasted(place + 1, place < 40 ? `${opening}${"他往前走。".repeat(600)}${ending}` : "");
  });
  return storeProject("novel", { target: TARGET, volumes: [volumeOf("v", chapters)] });
}

test("only the empty chapters of a written volume are planned, in one request", async () => {
  const plan = ["第1章 退潮", "归航"].map((title) => ({
    title,
    synopsis: "钟响",
    beats: ["登岛"],
  }));
  const { run, asked } = await startTestBed(() => JSON.stringify({ chapters: plan }));
  const project = await storeNovel();
  const request = { kind: "volume-outline", projectId: project.id, targetId: "v" } as const;
  const { result } = await run({ ...request, overwrite: true });
  expect(result.message).toBe("「卷v」已生成 2 章提纲。已有正文的 40 章原样留下。");
  expect(asked).toHaveLength(1);
  const [system, user] = asked[0]?.messages ?? [];
  expect(system?.content).toContain("恰好 2 章");
  expect(user?.content).toMatch(
    /第39章《第39章》：柳三更.*潮退了。.*第 1-40 章已经定下.*这次只写第 41-42 章/s,
  );
  const chapters = reload(project).volumes[0]?.chapters ?? [];
  expect(chapters.slice(0, 40)).toEqual(project.volumes[0]?.chapters.slice(0, 40));
  expect(chapters.slice(40).map(({ id, title }) => [id, title])).toEqual([
    ["c41", "第41章 退潮"],
    ["c42", "归航"],
  ]);

  // The new plans are the run's own: another one takes their place.
  await updateChapter(project.id, "c40", { summary: "他走到了岸边。" });
  await run({ ...request, overwrite: true });
  expect(asked).toHaveLength(2);
  expect(asked[1]?.messages[1]?.content).toMatch(/他走到了岸边。.*潮退了。/s);

  const draft = await run({ ...request, kind: "chapter-draft", targetId: "c1" });
  expect(draft.result.message).toContain("请先到「章纲规划」写上梗概");
});

test("a bad review leaves the author's text in place, and the redraft is made from all of it", async () => {
  const reviewOf = (score: number) =>
    JSON.stringify({ score, dimensions: [{ name: "节奏", score }], issues: ["太慢"] });
  const redraft = "柳三更又推门进来。".repeat(20);
  const replies = [reviewOf(40), redraft, reviewOf(90)];
  const { run, asked } = await startTestBed(() => replies.shift());
  const project = await storeNovel();
  const { result } = await run({
    kind: "chapter-review",
    projectId: project.id,
    targetId: "c39",
  });
  const before = project.volumes[0]?.chapters[38];
  expect(asked[1]?.messages[1]?.content).toContain(before?.content);
  expect(asked[1]?.messages[1]?.content).toContain("约 3008 字");
  expect(reloadChapter(project, "c39")).toMatchObject({
    content: before?.content,
    review: { score: 40 },
    keptTexts: [{ text: redraft, reason: "waiting" }],
  });
  expect(result.message).toMatch(/^首轮 40 分未达标。本章没有梗概和情节拍/);
});

test("a new volume is planned from where the book stands", async () => {
  const { run, asked } = await startTestBed();
  const { id, volumes } = await storeNovel();
  await updateProject(id, {
    volumes: [...volumes, volumeOf("w", [], { order: 2 })],
    characters: parseCharacters([{ name: "阿渡" }]).map(toCharacterCard),
    continuity: Array.from({ length: 300 }, (_, place) =>
      toContinuityEntry(
        { type: "foreshadow", description: `第${place}盏灯`, status: "open" },
        { id: "c1", title: "第1章" },
      ),
    ),
  });
  await run({ kind: "volume-outline", projectId: id, targetId: "w" });
  const prompt = asked[0]?.messages[1]?.content ?? "";
  expect(prompt).toMatch(
    /· 阿渡.*第299盏灯.*【上一卷】\n卷v：卷梗概\n· 第38章.*柳三更.*第40章.*潮退了。/s,
  );
  expect(prompt).not.toContain("第99盏灯");
  // What comes next follows the new plans.
  expect(asked[1]?.messages[1]?.content).toMatch(/本卷已有章节】\n· 第1章(?!.*潮退了。)/s);
});

test("people, world and outline of a novel come from all of its chapters", async () => {
  const { run, asked } = await startTestBed();
  const project = await storeNovel();
  for (const kind of ["characters", "worldbook", "outline"] as const) {
    await run({ kind, projectId: project.id });
    const prompt = asked.at(-1)?.messages[1]?.content ?? "";
    expect(prompt).toMatch(/第39章《第39章》柳三更/);
    expect(prompt.length).toBeLessThan(22_000);
  }
  expect(asked).toHaveLength(3);
});

const SCRIPT = Array.from({ length: 12 }, (_, place) => {
  const lines = `${place === 11 ? "柳三更：我回来了。" : "阿渡：谁？"}\n${"阿渡：灯该添油了。\n".repeat(220)}`;
  return pasted(place + 1, `${place + 1}-1 码头 夜\n${lines}`);
});

/** Reads a drama's script; the model gives its replies in turn. */
async function readScript(kind: PipelineKind, replies: MockReply[]) {
  const { run, asked } = await startTestBed(() => replies.shift());
  const project = await storeProject("short_drama", {
    target: { ...TARGET, volumes: 12 },
    volumes: [volumeOf("v", SCRIPT)],
  });
  const read = async (resume?: boolean) => {
    const { result } = await run({ kind, projectId: project.id, resume });
    return result;
  };
  return { read, project, prompts: () => asked.map(({ messages }) => messages[1]?.content ?? "") };
}

const people = (...names: string[]) =>
  JSON.stringify({ characters: names.map((name) => ({ name })) });

test("the people of a drama come from its whole script, each part told who is known", async () => {
  const { read, project, prompts } = await readScript("characters", [
    people(),
    people("阿渡", "柳三更"),
    people(),
    people(),
  ]);
  expect((await read()).shortfall).toBeUndefined();
  const [first = "", second = ""] = prompts();
  expect(first).toContain("第1集 第1章\n1-1 码头 夜");
  expect(first).toContain("分 2 段给出");
  expect(second).toContain("柳三更：我回来了");
  // Whoever only the premise names may speak in a later part.
  expect(first).toContain("只写这一段里有的");
  expect(second).toContain("只写上面写到的");
  expect(prompts()).toHaveLength(2);
  expect(reload(project).characters.map(({ name }) => name)).toEqual(["阿渡", "柳三更"]);

  // Nobody new is an answer, and takes nobody's place.
  expect((await read()).message).toContain("已写入 0 张");
  expect(prompts()[2]).toContain("已经有了：阿渡、柳三更。");
  expect(reload(project).characters).toHaveLength(2);
});

test("a script that wasn't read to its end is read on from there", async () => {
  const entry = (key: string) => JSON.stringify({ entries: [{ key, content: "码头" }] });
  const { read, project, prompts } = await readScript("worldbook", [
    entry("灯塔"),
    { status: 402 },
    entry("名册"),
  ]);
  expect((await read()).shortfall).toContain("读到第 2 段停下了");
  expect((await read(true)).shortfall).toBeUndefined();
  expect(prompts()[2]).toMatch(/柳三更：我回来了.*已经有了：灯塔。/s);
  expect(reload(project).worldbook.map(({ key }) => key)).toEqual(["灯塔", "名册"]);
});

test("a part with nobody new isn't read again when the next one fails", async () => {
  const { read, prompts } = await readScript("characters", [
    people(),
    { status: 402 },
    people("柳三更"),
  ]);
  expect((await read()).ok).toBe(false);
  expect((await read(true)).message).toContain("已写入 1 张");
  expect(prompts()).toHaveLength(3);
});

test("the outline of a drama is told in each request how every written episode begins", async () => {
  const { read, prompts } = await readScript("outline", []);
  await read();
  expect(prompts().length).toBeGreaterThan(1);
  for (const prompt of prompts()) {
    expect(prompt).toMatch(/第12章《第12章》12-1 码头 夜 柳三更：.{90,120}…/);
  }
});
