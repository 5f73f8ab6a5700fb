import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type { Dialog } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

interface Place {
  /** As it stands behind the "#/", with "{work}" and "{chat}" for those of this test. */
  address: string;
  /** The canvas card whose details hold the field. */
  card?: string;
  /** What is pressed there before the field shows. */
  press?: string[];
  /** The same when something was typed there before. */
  again?: string[];
  /** The field's name. */
  field: string;
}

/** Every place where a person can type more than a line. A new one is a new line here. */
const PLACES: Place[] = [
  { address: "home", field: "故事灵感" },
  { address: "chat/{chat}", field: "创作指令" },
  { address: "idea", field: "核心冲突" },
  { address: "projects", press: ["新建作品", "下一步"], again: ["新建作品"], field: "一句话设定" },
  { address: "novel", press: ["新建小说"], field: "一句话设定" },
  { address: "comic", press: ["新建漫剧"], field: "一句话故事" },
  { address: "comic", press: ["STEP 2", "新增角色"], field: "人设（性格 / 动机 / 说话风格）" },
  { address: "comic", press: ["STEP 2", "道具 0", "新增道具"], field: "描述" },
  { address: "outlinePlan", press: ["点击添加梗概…"], again: ["灯"], field: "梗概" },
  { address: "polish", field: "原文" },
  { address: "product", field: "一句话介绍" },
  { address: "promoVideo", field: "一句话介绍" },
  { address: "media", field: "舆情摘要 · 关注方向（可选）" },
  { address: "media", press: ["新建草稿"], again: [], field: "正文" },
  { address: "canvas/{work}", field: "媒体生成提示词" },
  { address: "canvas/{work}", press: ["画布助手"], field: "画布助手输入框" },
  { address: "docs/{work}", field: "故事大纲.md 富文本编辑区" },
  { address: "director/{work}", press: ["添加关键帧"], again: [], field: "画面 / 运镜提示词" },
  { address: "scriptWriter/{work}", field: "剧本" },
  { address: "scriptWriter/{work}/diagnose", field: "待诊断文本" },
  { address: "scriptWriter/{work}/characters", field: "人物素材" },
  { address: "scriptWriter/{work}/dialogue", field: "改写结果" },
  { address: "scriptWriter/{work}/shots", field: "镜头 1 的台词" },
  { address: "scriptWriter/{work}/shots", press: ["生成视频"], field: "提示词" },
  { address: "canvas/{work}", card: "文本：雨声", field: "正文" },
  { address: "settings/image", press: ["新增生图通道"], field: "说明" },
  {
    address: "settings/chat",
    press: ["对话渠道", "接入新渠道", "DeepSeek", "路由与映射"],
    field: "备注",
  },
  {
    address: "settings/chat",
    press: ["风格圣经", "新增本地风格"],
    field: "提示词正文（prompt）",
  },
  { address: "settings/data", field: "热点 JSON 数据源（每行一个地址）" },
  { address: "settings/doubao", field: "豆包提示词" },
  { address: "workbench/{work}", field: "作品设定" },
  { address: "workbench/{work}", press: ["第1话"], field: "第1话 · 本集脚本正文" },
];

const MARK = "灯 火";

let app: App;
let projectId: string;
let sessionId: string;
const { press, open, sees, type } = handsOn(() => app.page);

beforeAll(async () => {
  app = await launchApp();
  [projectId = "", sessionId = ""] = await app.page.evaluate(async () => {
    const init = { kind: "comic_drama", title: "雪落长安", premise: "", target: {} } as const;
    const { id, volumes } = await api.projects.create(init);
    const [volume] = volumes;
    const [chapter] = volume?.chapters ?? [];
    if (!volume || !chapter) throw new Error("a new work has no chapter");
    const shot = { id: "shot", order: 1, sceneId: "", actionSummary: "雪夜", visualPrompt: "snow" };
    const shots = [{ ...shot, dialogue: "", characterIds: [], durationSec: 4 }] as never;
    const node = {
      id: "free-1",
      type: "text",
      refId: "free-1",
      x: 0,
      y: 0,
      data: { title: "雨声" },
    };
    await api.projects.update(id, {
      volumes: [{ ...volume, chapters: [{ ...chapter, shots }] }],
      canvas: { nodes: [node as never], edges: [], viewport: { x: 0, y: 0, zoom: 1 } },
    });
    await api.projects.create({ ...init, kind: "novel", title: "潮信" });
    return [id, (await api.sessions.create()).id];
  });
  for (const place of PLACES) await typeInto(place, MARK);
}, 120_000);
afterAll(() => app?.close());

async function show({ address, card, field }: Place, names: string[] = []) {
  await open("tasks");
  await open(address.replace("{work}", projectId).replace("{chat}", sessionId));
  if (card) {
    await (await app.page.waitForSelector(`[aria-label="${card}"]`))?.focus();
    for (const _ of ["select", "open"]) await app.page.keyboard.press("Enter");
  }
  for (const name of names) await press(name);
  return app.page
    .locator(`::-p-aria([name="${field}"][role="textbox"])`)
    .filter((element) => !element.matches(":disabled"))
    .waitHandle();
}

async function typeInto(place: Place, text: string): Promise<void> {
  const field = await show(place, place.press);
  await field.click();
  await app.page.keyboard.type(text);
}

async function read(place: Place): Promise<string> {
  const field = await show(place, place.again ?? place.press);
  return field.evaluate((element) => (element as HTMLTextAreaElement).value ?? element.textContent);
}

/** Ends both halves at once, as a log-out or a power cut does. */
async function end(signal: "SIGTERM" | "SIGKILL"): Promise<void> {
  const { core } = app.run;
  const engine = Number(execFileSync("pgrep", ["-P", `${core.pid}`], { encoding: "utf8" }));
  const ended = once(core, "close");
  core.kill(signal);
  process.kill(-engine, signal);
  await ended;
}

async function closeWindow(): Promise<void> {
  const ended = once(app.run.core, "close");
  app.page.once("dialog", (dialog) => {
    throw new Error(`the window asks: ${dialog.type()}`);
  });
  await app.page.evaluate(() => void api.window.close());
  await ended;
}

function keptTexts(): string {
  const folder = join(app.dataRoot, "data", "typed");
  return readdirSync(folder)
    .map((name) => readFileSync(join(folder, name), "utf8"))
    .join();
}

const KEY_MS = 40;
const SENTENCE = "海雾涌进来他听见第二声钟响";
const TYPED = SENTENCE.repeat(5);
test.each([
  ["故事灵感", "the window is closed at once", closeWindow, 0],
  ["第1话 · 本集脚本正文", "a signal ends both halves", () => end("SIGTERM"), 0],
  ["故事大纲.md 富文本编辑区", "both halves are killed", () => end("SIGKILL"), 0],
  ["剧本", "both halves are killed two seconds later", () => end("SIGKILL"), 2000],
])("of what is typed into %s, nothing is lost when %s", async (name, _, endIt, pauseMs) => {
  const place = PLACES.find(({ field }) => field === name) as Place;
  await typeInto(place, "");
  await app.page.keyboard.type(TYPED, { delay: KEY_MS });
  await pause(pauseMs);
  await endIt();

  await app.restart();
  const isLastSecondThere = pauseMs > 0 || endIt === closeWindow;
  const sure = isLastSecondThere ? TYPED : TYPED.slice(0, -1000 / KEY_MS);
  expect(await read(place)).toContain(sure);
});

test("each place has its text again after all of these endings", async () => {
  for (const place of PLACES) expect.soft(await read(place), place.field).toContain(MARK);
}, 120_000);

test("a dismissed form is there again, all but its key, until it is given up", async () => {
  const openForm = async () => {
    await open("settings/chat");
    for (const name of ["对话渠道", "接入新渠道", "DeepSeek"]) await press(name);
  };
  const formTexts = () =>
    app.page.$$eval("[aria-modal=true] input:not([type=checkbox])", (all) =>
      all.map((input) => (input as HTMLInputElement).value).join(),
    );
  await openForm();
  await type("渠道名称", SENTENCE);
  await app.page.locator("[aria-modal=true] input[type=password]").fill("sk-geheim");
  await app.page.keyboard.press("Escape");
  await pause(1000);
  expect(keptTexts()).toContain(SENTENCE);
  expect(keptTexts()).not.toContain("geheim");

  await openForm();
  await expect.poll(formTexts).toContain(SENTENCE);
  await press("取消");
  await openForm();
  await expect.poll(formTexts).toContain("DeepSeek");
});

test("text that the disk refuses is told of, and the window asks before it closes on it", async () => {
  const folder = join(app.dataRoot, "data", "typed");
  rmSync(folder, { recursive: true, force: true });
  writeFileSync(folder, "");
  const [idea] = PLACES as [Place];
  await typeInto(idea, SENTENCE);
  await sees("刚写的内容还没有存到磁盘");
  const question = new Promise<Dialog>((resolve) => app.page.once("dialog", resolve));
  await app.page.evaluate(() => void api.window.close());
  await (await question).dismiss();

  rmSync(folder);
  // It is tried again every few seconds.
  await expect.poll(() => existsSync(folder) && keptTexts()).toContain(SENTENCE);
  // Another place may still be waiting for its turn.
  await pause(1000);
  await closeWindow();
  await app.restart();
  expect(await read(idea)).toContain(SENTENCE);
});
