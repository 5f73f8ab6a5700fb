/*
 * Takes texts and plans that are too long for one model reply through the window, from the request
 * to what is stored. A mock model answers from the wording of each prompt and keeps its state in
 * module variables: how many shot lists are still paid for, which scenes were asked for, and what
 * is left of a report that was cut off. Tests set these variables just before the step that needs
 * them. The works pile up in one data folder, and the tests reach them through `api` or the page.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply, MockRequest } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { storeLongReply } from "./storeLongReply.ts";

const SCENES = 30;
const CHAPTERS = 120;
/** After so many characters the model is at its limit. */
const LIMIT = 3000;

const SCRIPT = Array.from({ length: SCENES }, (_, place) => {
  const lines = Array.from(
    { length: 8 },
    (_, line) =>
      `${line % 2 ? "沈砚" : "老周"}：第 ${place + 1} 场第 ${line + 1} 句，你也知道，我早就说过，名册上不该有第七行。`,
  );
  return `第${place + 1}场 灯塔·夜·内\n△潮水漫上石阶。\n${lines.join("\n")}`;
}).join("\n\n");
/**
 * What the corrected script must be to the last character: SCRIPT without one phrase in each of
 * its 240 spoken lines, which makes it 1,200 characters shorter.
 */
const CORRECTED = SCRIPT.replaceAll("你也知道，", "");
const REPORT = `好的，以下是这份剧本的诊断：

总分：68
一句话判断：冲突停在口头
- P1｜对白｜解释双方都知道的事｜证据：你也知道｜建议：删掉

【修正稿】
${CORRECTED}
【修正稿结束】

希望这版能符合您的要求，如需调整请告诉我！`;

let app: App;
/** So many shot lists are paid for; then the account is empty. */
let paidLists = Number.POSITIVE_INFINITY;
/** The scenes that shots were asked for. */
let scenesShot: number[] = [];
/** What the model hasn't said yet of its report. */
let unsaid = "";
/** No two chapters are planned alike. */
let tides = 0;
const { press, sees, open } = handsOn(() => app.page);

/**
 * Says at most LIMIT characters and keeps the rest for the next request. The report has over 8,000
 * characters, so it takes three replies: two that are cut off and a last one that leaves `unsaid`
 * empty.
 */
function upToLimit(text: string): MockReply {
  unsaid = text.slice(LIMIT);
  return unsaid ? { cutOff: text.slice(0, LIMIT) } : text;
}

/**
 * Tells the tasks apart by phrases in the prompts. The last message is looked at first, so a
 * request to go on is answered as such whatever the system prompt says.
 */
function reply({ messages }: MockRequest): MockReply | undefined {
  const [system = "", prompt = ""] = [messages[0]?.content, messages.at(-1)?.content];
  if (prompt.includes("【待诊断文本】")) return upToLimit(REPORT);
  // The polite opening is no part of the report: whoever joins the pieces has to drop it, or it
  // ends up in the middle of the script.
  if (prompt.includes("接着往下写")) return upToLimit(`好的，继续：\n${unsaid}`);
  if (system.includes("分镜头表")) {
    // Compared before it is lowered: with 1 the first request gets its list and the next one a
    // 402. Infinity stays Infinity. A refused request returns before its scenes are noted.
    if (paidLists-- <= 0) return { status: 402 };
    // The scenes are read from the numbered lines of the prompt, so the reply has one shot for
    // each scene that was asked for, however they are grouped.
    const scenes = [...prompt.matchAll(/^(\d+)\. 灯塔/gm)].map(([, scene]) => Number(scene));
    scenesShot.push(...scenes);
    return JSON.stringify({ shots: scenes.map((scene) => ({ scene, dialogue: "你也知道" })) });
  }
  if (system.includes('"scenes"')) {
    // These titles begin with 灯塔 because the pattern for shot lists above looks for that word
    // after the number.
    const scenes = [...prompt.matchAll(/^第(\d+)场/gm)].map(([, n]) => ({ title: `灯塔${n}` }));
    return JSON.stringify({ scenes });
  }
  // Without a number of chapters in the system prompt this is NaN, and the request gets no
  // scripted reply.
  const wanted = Number(/恰好 (\d+) 章/.exec(system)?.[1]);
  if (!wanted) return;
  const chapters = Array.from({ length: wanted }, () => ({
    title: "潮信",
    synopsis: `第 ${++tides} 次潮起。`,
  }));
  return JSON.stringify({ chapters });
}

beforeAll(async () => {
  app = await launchApp({ model: { reply, chunkLength: 60, chunkDelayMs: 3 } });
});
afterAll(() => app?.close());

/**
 * Reads the work that the list puts first. With several works stored, the test of the 120 chapters
 * counts on the newest standing there.
 */
const firstVolume = () =>
  app.page.evaluate(async () => {
    const [brief] = await api.projects.list();
    return (brief && (await api.projects.get(brief.id)))?.volumes[0];
  });

test("a script of thirty scenes is split, shot, examined and corrected to its last line", async () => {
  await app.page.evaluate(async (content) => {
    const init = { kind: "short_drama", title: "长夜灯塔", premise: "", target: {} } as const;
    const { id, volumes } = await api.projects.create(init);
    await api.projects.updateChapter(id, volumes[0]?.chapters[0]?.id ?? "", { content });
  }, SCRIPT);
  await open("scriptWriter");
  await press("解析并拆场");
  await sees(`已拆分 ${SCENES} 场。`);
  await press("去生成分镜");
  await press("生成分镜");
  await sees(`已生成 ${SCENES} 个镜头/分格。`);
  const split = (await firstVolume())?.chapters[0];
  // One shot for each scene, in the order of the scenes: a group that is lost, doubled or
  // misplaced shows here.
  expect(split?.shots.map(({ sceneId }) => sceneId)).toEqual(split?.scenes.map(({ id }) => id));

  await press("剧本诊断");
  await press("开始诊断");
  await press("一键套用修正稿");
  await press("确认套用");
  await sees("修正稿已套用到本集正文");
  // An exact comparison, since a seam between two replies could lose or double a few characters
  // without being noticed on the page.
  expect((await firstVolume())?.chapters[0]?.content).toBe(CORRECTED);
});

test("150 edited shots survive runs that fail, and the new ones are paid for once", async () => {
  const id = await app.page.evaluate(
    async (content, sceneCount) => {
      const init = { kind: "short_drama", title: "灯塔旧影", premise: "", target: {} } as const;
      const { id, volumes } = await api.projects.create(init);
      const scenes = Array.from({ length: sceneCount }, (_, place) => ({
        id: `sc${place}`,
        order: place + 1,
        title: `灯塔${place + 1}`,
        location: "灯塔",
        timeOfDay: "夜",
        synopsis: "",
        characterIds: [],
      }));
      const shots = Array.from({ length: 5 * sceneCount }, (_, place) => ({
        id: `shot${place}`,
        order: place + 1,
        sceneId: `sc${Math.floor(place / 5)}`,
        shotSize: "MS" as const,
        cameraMovement: "pan" as const,
        actionSummary: "",
        dialogue: `改过的第 ${place + 1} 句`,
        characterIds: [],
        visualPrompt: "",
        durationSec: 4,
        mediaType: "live" as const,
      }));
      const fields = { content, scenes, shots };
      await api.projects.updateChapter(id, volumes[0]?.chapters[0]?.id ?? "", fields);
      return id;
    },
    SCRIPT,
    SCENES,
  );
  const dialogues = () =>
    app.page.evaluate(async (projectId) => {
      const project = await api.projects.get(projectId);
      return project?.volumes[0]?.chapters[0]?.shots.map(({ dialogue }) => dialogue);
    }, id);
  const edited = await dialogues();
  expect(edited).toHaveLength(150);

  // The test before has left its own 30 scenes in here.
  scenesShot = [];
  paidLists = 1;
  await open(`scriptWriter/${id}/shots`);
  await press("重新生成");
  await press("确认覆盖");
  // One paid list covers four scenes. Each retry pays for one more, so the run stops at 4, 8 and
  // 12.
  await sees("写到第 4 场停下了");
  for (const place of [8, 12]) {
    paidLists = 1;
    await press("重试");
    await sees(`写到第 ${place} 场停下了`);
  }
  // The unfinished run is kept apart from the chapter, which still has its edited shots.
  expect(await dialogues()).toEqual(edited);

  await app.restart();
  paidLists = Number.POSITIVE_INFINITY;
  await open(`scriptWriter/${id}/shots`);
  await sees("新的分镜没有写完，写好的 12 个镜头先留在这里。");
  await press("接着生成");
  await sees(`已生成 ${SCENES} 个镜头/分格。`);
  // Scenes 1 to 12 came before the restart and 13 to 30 after it. A scene asked for again would
  // appear twice in this list.
  expect(scenesShot).toEqual(Array.from({ length: SCENES }, (_, place) => place + 1));
  await press("换回来");
  await expect.poll(dialogues).toEqual(edited);
});

test("a volume of 120 chapters is planned", async () => {
  await app.page.evaluate((chaptersPerVolume) => {
    const target = { volumes: 1, chaptersPerVolume, wordsPerChapter: 2500 };
    return api.projects.create({ kind: "novel", title: "潮信", premise: "", target });
  }, CHAPTERS);
  await open("home");
  await sees("选择创作方式");
  await open("outlinePlan");
  await press("生成逐章提纲");
  await sees(`已生成 ${CHAPTERS} 章提纲`);
  // Chapters without a synopsis don't count, so empty places in the volume can't make up the
  // number.
  expect((await firstVolume())?.chapters.filter(({ synopsis }) => synopsis)).toHaveLength(CHAPTERS);
});

test("a stored reply of five million characters opens, and can be read on and on", async () => {
  await open(`chat/${await storeLongReply(app)}`);
  await sees("他没有回头。");
  const length = () => app.page.$eval("main article", ({ textContent }) => textContent.length);
  // Far less than the whole reply, so the page needn't hold all of it at once to pass.
  await expect.poll(length).toBeGreaterThan(100_000);
});
