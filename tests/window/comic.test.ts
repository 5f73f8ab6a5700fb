/*
 * Drives the launched app through the page for comic dramas, clicking and typing as a creator
 * would. The first test fills a work and carries its assets as an exported JSON file into a second
 * one; the next two follow a model run and a planned episode between pages. The tests share one
 * app and one download folder and have to run in order, since the second goes on with the work
 * that the first left chosen. Calls of `api` inside `evaluate` change data behind the page's back.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { ElementHandle } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

/**
 * Chinese characters and a space in the folder's name take the export and import paths through
 * both.
 */
const desk = mkdtempSync(join(tmpdir(), "砚羽 书桌-"));

let app: App;
/** What the model's next answers wait for. */
let gate: Promise<void> | undefined;
/**
 * The page is handed over as a function because `app` has no value until `beforeAll` has run.
 */
const { press, sees, open } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({
    model: {
      // The gate is read when an answer is asked for. While it is undefined the await ends at
      // once, so only runs started after the second test sets it are held up.
      reply: async () => {
        await gate;
        return undefined;
      },
    },
  });
  // A button that still scrolls into view would be missed.
  await app.page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  // Exports have to land in `desk`, where the first test looks for the file.
  const session = await app.page.createCDPSession();
  await session.send("Browser.setDownloadBehavior", { behavior: "allow", downloadPath: desk });
});
afterAll(async () => {
  // If the launch failed there is no app to close, and the folder still has to go.
  await app?.close();
  rmSync(desk, { recursive: true, force: true });
});

async function createDrama(kind: "短剧" | "漫剧", title: string): Promise<void> {
  await press(`新建${kind}`);
  // Keys go to whatever has the focus, so typing before the field has it would lose the first
  // letters.
  await app.page.waitForSelector("[role=dialog] input:focus");
  await app.page.keyboard.type(title);
  await press("创建并开始");
  await sees(`已创建《${title}》，从「剧本」开始吧`);
}

async function importBundle(file: string): Promise<void> {
  const picker = await app.page.waitForSelector("[aria-label='选择资产 JSON']");
  await (picker as unknown as ElementHandle<HTMLInputElement>).uploadFile(file);
}

test("characters are read out of one work and carried into another as a bundle", async () => {
  await open("comic");
  await sees("还没有漫剧作品");
  await createDrama("漫剧", "雪落长安");
  await sees("0/3 集已有剧本");
  await press("STEP 2");
  await press("从剧本提取角色");
  await sees("已写入 2 张角色卡");
  await sees("角色 2 · 场景 0 · 道具 0");
  await app.page.locator("[role=tab] ::-p-text(道具)").click();
  // The page doesn't know of this one.
  await app.page.evaluate(async () => {
    // This entry goes in past the page, which then adds an item of its own. Were the page to write
    // back the list it knew, the entry would be gone from the export below.
    const [brief] = await api.projects.list();
    const worldbook = [{ id: "rule", key: "守夜人的规矩", content: "" }];
    await api.projects.update(brief?.id ?? "", { worldbook });
  });
  await press("新增道具");
  await app.page.waitForSelector("[role=dialog] input:focus");
  await app.page.keyboard.type("半块青铜令牌\n");
  await sees("已新增道具「半块青铜令牌」");
  // A place that was a mistake goes again.
  await app.page.locator("[role=tab] ::-p-text(场景)").click();
  await press("新增场景");
  await app.page.waitForSelector("[role=dialog] input:focus");
  await app.page.keyboard.type("码头\n");
  await sees("场景·码头");
  await press("删除词条");
  await press("删除");
  await sees("词条已删除");
  await sees("还没有场景");
  await press("导出");
  // The Swedish locale writes a day as year-month-day with hyphens, in local time, as the exported
  // file's name has it.
  const day = new Date().toLocaleDateString("sv");
  const bundle = join(desk, `雪落长安-资产-${day}.json`);
  // The file may be missing or half written at first. Both throw, and null makes the poll try
  // again.
  const read = () => {
    try {
      return JSON.parse(readFileSync(bundle, "utf8"));
    } catch {
      return null;
    }
  };
  // Arrays must match in length, so the deleted place would fail this, while further fields of a
  // card are let through.
  await expect.poll(read).toMatchObject({
    characters: [{ name: "苏尘" }, { name: "林晚" }],
    worldbook: [{ key: "守夜人的规矩" }, { key: "道具·半块青铜令牌" }],
  });

  await createDrama("短剧", "逆袭之巅");
  await importBundle(bundle);
  await sees("已导入：角色 +2 · 词条 +2");
  // Two entries came in but only one is counted: the key「道具·半块青铜令牌」counts as an item,
  // while「守夜人的规矩」has no such prefix and counts under none of the three.
  await sees("角色 2 · 场景 0 · 道具 1");

  const damaged = join(desk, "损坏.json");
  writeFileSync(damaged, "{");
  await importBundle(damaged);
  await sees("资产 JSON 解析失败，请检查文件格式");
  // Valid JSON with wrong shapes inside: an object as alias, null among the variations, a number
  // as content. The import still has to take both, and the page has to draw the card.
  const card = { name: "顾晚", profile: { text: "冷" }, aliases: [{}], variations: [null, "雪"] };
  writeFileSync(
    damaged,
    JSON.stringify({ characters: [card], worldbook: [{ key: "符", content: 3 }] }),
  );
  await importBundle(damaged);
  await sees("已导入：角色 +1 · 词条 +1");
  await app.page.locator("[role=tab] ::-p-text(角色)").click();
  await sees("顾晚");

  // The first work still has what is its own, and shows it.
  await app.page.locator("main button[title=雪落长安]").click();
  await sees("角色 2 · 场景 0 · 道具 1");
  const chosen = await app.page.$eval(
    "select[aria-label=选择漫剧作品]",
    (select) => (select as HTMLSelectElement).selectedOptions[0]?.label,
  );
  expect(chosen).toContain("雪落长安");
  await press("开始创作");
  await expect
    .poll(() => app.page.evaluate(() => location.hash))
    .toMatch(/^#\/scriptWriter\/.+\/parse$/);

  // So does the page when the creator comes back from there.
  await open("comic");
  await sees("角色 2 · 场景 0 · 道具 1");
});

test("a run that ends while its creator is elsewhere shows there, in the right work", async () => {
  let answer = () => {};
  // The executor runs at once, so `answer` is the real resolver before the run starts. The model's
  // reply then hangs until the test calls it.
  gate = new Promise((resolve) => {
    answer = resolve;
  });
  await press("STEP 1");
  await app.page.locator("main .cm-content").click();
  await app.page.keyboard.type("雪夜，苏尘立在城门下。");
  await press("解析并拆场");
  await sees("已启动：解析剧本并拆场");
  await open("capcut");
  await sees("一键生成剪映草稿雪落长安");
  await open("comic");
  // The run is still held here, so the scenes stand at 0; they become 2 after the answer.
  await sees("角色 2 · 场景 0 · 道具 1");
  answer();
  await sees("《雪落长安》「第1话」解析剧本并拆场完成：已拆分 2 场。");
  await sees("角色 2 · 场景 2 · 道具 1");

  // The way back leads to the step that was left, not to the one that was entered.
  await press("STEP 3");
  await press("剧本诊断");
  await open("tasks");
  await sees("对话、视频生成与作品的最近活动");
  await app.page.goBack();
  const address = () => app.page.evaluate(() => location.hash);
  await expect.poll(address).toMatch(/^#\/scriptWriter\/.+\/diagnose$/);
});

test("a planned episode is written in the workbench, which both pages lead to", async () => {
  const [projectId, chapterId] = await app.page.evaluate(async () => {
    const init = { kind: "short_drama", title: "潮信", premise: "", target: {} } as const;
    const { id, volumes } = await api.projects.create(init);
    // Only the second chapter gets a synopsis, which makes it planned but unwritten. Its id comes
    // back to choose it in the select further down.
    const chapterId = volumes[0]?.chapters[1]?.id ?? "";
    await api.projects.updateChapter(id, chapterId, { synopsis: "船没有来。" });
    return [id, chapterId] as const;
  });
  await open(`scriptWriter/${projectId}/parse`);
  await sees("潮信 · 第 1 集");
  await open("comic");
  await press("去工坊写");
  await sees("在「创作流水线」里点「本章正文」，照提纲写出初稿。");
  await open("scriptWriter");
  await app.page.select("select[aria-label='选择集 / 章']", chapterId);
  await press("去工坊写");
  await sees("在「创作流水线」里点「本章正文」，照提纲写出初稿。");
});
