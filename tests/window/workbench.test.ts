import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Dialog, KeyInput } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const SCRIPT = "第1场 祠堂·夜\n画1：苏尘跪在青石板上，额角的血滴进石缝。\n苏凌：废物。\n".repeat(4);
const TEXT = "main .cm-content";

/** Holds the file that the save dialog picks, and what stands in for the dialog. */
const desk = mkdtempSync(join(tmpdir(), "砚羽 书桌-"));
const exported = join(desk, "长夜灯塔.md");

let givePlan = () => {};
let app: App;
/** Whether the work of that name gets an answer. */
let isPaid = true;
const { press, pressGrey, sees, open, type } = handsOn(() => app.page);
beforeAll(async () => {
  writeFileSync(join(desk, "zenity"), `#!/bin/sh\nprintf %s '${exported}'\n`, { mode: 0o755 });
  app = await launchApp({
    env: { PATH: `${desk}:${process.env.PATH}` },
    model: {
      reply({ messages }) {
        if (messages[0]?.content.includes("单话完整漫剧脚本")) return SCRIPT;
        if (messages[1]?.content.includes("作品名：没有回音")) return new Promise(() => {});
        if (messages[1]?.content.includes("作品名：无钱之章"))
          return { status: 402, body: "余额不足" };
        if (messages[1]?.content.includes("作品名：只付一次") && !isPaid) return { status: 402 };
        if (messages[1]?.content.includes("作品名：边写边规划")) {
          return new Promise((resolve) => {
            givePlan = () => resolve(undefined);
          });
        }
      },
    },
  });
});
afterAll(async () => {
  await app?.close();
  rmSync(desk, { recursive: true, force: true });
});

const written = () =>
  app.page.$$eval(`${TEXT}:not(:has(.cm-placeholder)) .cm-line`, (lines) =>
    lines.map((line) => line.textContent).join("\n"),
  );

async function pressSaveKeys(): Promise<void> {
  await app.page.keyboard.down("Control");
  await app.page.keyboard.press("s");
  await app.page.keyboard.up("Control");
}

async function createProject(kind: string, title: string): Promise<void> {
  await app.page.evaluate(() => {
    location.hash = "#/projects";
  });
  await press("新建作品");
  await press(kind);
  await press("下一步");
  await app.page.waitForSelector("[role=dialog] input:focus");
  await app.page.keyboard.type(title);
  await app.page.keyboard.press("Tab");
  await app.page.keyboard.type("守灯人之子在沉船名册里读到父亲的名字");
  if (kind === "长篇小说") {
    for (let field = 0; field < 3; field += 1) await app.page.keyboard.press("Tab");
    await app.page.keyboard.type("2000");
  }
  await press("下一步");
  await press("确认创建");
  await sees(`《${title}》已创建，进入工坊开始创作`);
}

/** Starts a run from the panel and waits for what it brings. */
async function generate(action: string, result: string): Promise<void> {
  await press(action);
  await sees(result);
}

test("a novel from the first idea to the exported book", async () => {
  await createProject("长篇小说", "长夜灯塔");
  await generate("全书大纲", "第一卷·觉醒之夜");
  await generate("角色卡", "隐忍坚韧的旁支少年");
  await press("第1章");
  await sees("目标 2,000");
  await generate("本卷提纲", "第2章 初露锋芒");
  await press("第1章 觉醒之夜");
  await generate("本章正文", "本章正文 · 完成");
  await expect.poll(written).toMatch(/^祠堂的门被一脚踹开/);

  await app.page.focus(TEXT);
  await app.page.keyboard.type("雨停了。");
  await sees("· 未保存");
  await pressSaveKeys();
  await sees("· 已保存 刚刚");
  await generate("审校本章", "审校报告82分");
  await app.screenshot("workbench-novel");

  await press("导出 Markdown");
  await sees(`已导出：${exported}`);
  expect(readFileSync(exported, "utf8")).toContain("再没有人敢抬头。雨停了。\n\n### 第2章");

  // The window closes on text that nobody saved.
  await app.page.focus(TEXT);
  await app.page.keyboard.type("又下了。");
  await app.restart();
  await app.page.evaluate(() => {
    location.hash = "#/projects";
  });
  await app.page.locator("main [aria-label=长夜灯塔]").click();
  await press("第1章 觉醒之夜");
  expect(await written()).toMatch(/雨停了。又下了。$/);
  await sees("审校报告82分");
});

test("a comic drama down to its shots", async () => {
  await createProject("漫剧", "玄天觉醒");
  await press("第1话");
  await generate("本卷提纲", "第2章 初露锋芒");
  await press("第1章 觉醒之夜");
  await pressGrey("场拆镜头");
  await sees("请先执行「本集拆场」生成场次结构");
  await generate("本章正文", "本章正文 · 完成");
  await generate("本集拆场", "本集拆场 · 完成");
  await generate("场拆镜头", "场拆镜头 · 完成");
  await app.page.locator("[aria-label=工坊视图] ::-p-text(场镜结构)").click();
  await sees("祠堂受辱");
  const rows = await app.page.$$eval("tbody tr", (all) => all.map((row) => row.textContent));
  expect(rows).toEqual([
    expect.stringMatching(/^#1特写推近苏尘抬起染血的脸「废物？」close-up.*3s$/),
    expect.stringMatching(/^#2广角固定/),
  ]);
  await app.screenshot("workbench-shots");

  await press("章节编辑");
  await generate("角色卡", "隐忍坚韧的旁支少年");
  await press("创作画布");
  await sees("列式自动布点");
  await press("资产中心");
  await press("生成三视图（占位）");
  await press("写入角色外貌");
  await sees("提示词已写入角色外貌描述");
  await press("关闭");
  await sees("[三视图提示词] character design sheet");
});

test("a work that was begun as another one is corrected", async () => {
  await createProject("短剧", "帮我写一本小说");
  await press("修改作品信息");
  await type("作品标题", "归岛");
  await press("长篇小说");
  await app.page.keyboard.press("Tab");
  await app.page.keyboard.type("3");
  await app.page.keyboard.press("Enter");
  await sees("3 / 36 章");
  expect(await app.page.$eval("main", (main) => main.textContent)).toMatch(/归岛.+第一卷.+第1章/s);
});

test("a window asks before it closes on runs; one whose model never answers can be cancelled", async () => {
  await app.page.evaluate(() => {
    const real = setTimeout;
    const setSooner = (act: () => void, ms: number) => real(act, ms === 30_000 ? 100 : ms);
    Object.assign(globalThis, { setTimeout: setSooner });
  });
  await createProject("短剧", "没有回音");
  const ended = app.page.evaluate(
    () =>
      new Promise((resolve) => {
        api.on.pipelineEvent(({ stage, label }) => stage === "error" && resolve(label));
      }),
  );
  await press("全书大纲");
  await sees("生成中 · 20%");
  await press("世界观");
  await sees("排队中");
  await sees("仍在等待模型回复");

  const asked = new Promise<Dialog>((resolve) => app.page.once("dialog", resolve));
  await app.page.evaluate(() => void setTimeout(() => api.window.close()));
  const question = await asked;
  expect(question.type()).toBe("beforeunload");
  await question.dismiss();

  await press("取消");
  expect(await ended).toBe("已取消");
  await sees("生成中 · 20%");
  await press("取消");
  await expect.poll(() => app.page.$("main [role=progressbar]")).toBe(null);
  expect(await app.page.evaluate(() => document.activeElement?.localName)).not.toBe("body");
});

test("a run that fails says so where it was started, and in no other work", async () => {
  await createProject("长篇小说", "无钱之章");
  await press("第1章");
  await pressGrey("本章正文");
  await sees("请先执行「本卷提纲」");
  await generate("本卷提纲", "本卷提纲 · 失败");
  await sees("第一卷：模型调用失败（HTTP 402）：账户余额不足");
  // A run for something else leaves the failure where it is.
  await generate("世界观", "世界观 · 失败");
  await sees("本卷提纲 · 失败");
  await app.screenshot("workbench-failed");
  await createProject("长篇小说", "另一部");
  expect(await app.page.$eval("main", (main) => main.textContent)).not.toContain("失败");
});

test("a plan that failed is tried again for its own volume, whichever is chosen by then", async () => {
  const id = await app.page.evaluate(async () => {
    const target = { volumes: 2 };
    const init = { kind: "short_drama", title: "只付一次", premise: "", target } as const;
    const { id, volumes } = await api.projects.create(init);
    const second = { id: "w", title: "第二季", order: 2, premise: "", chapters: [] };
    await api.projects.update(id, { volumes: [...volumes, second] });
    return id;
  });
  await open(`scriptWriter/${id}/outline`);
  isPaid = false;
  await press("生成逐卷分集");
  await sees("余额不足");
  await app.page.select("main select[aria-label=选择卷]", "w");
  isPaid = true;
  await press("重试");
  await sees("「第一季」已生成 2 集提纲");
});

test("a volume is planned anew around the text that it holds", async () => {
  await createProject("长篇小说", "改道");
  await press("第1章");
  await app.page.focus(TEXT);
  await app.page.keyboard.type("第一句。");
  await press("本卷提纲");
  await app.page.waitForSelector("[role=dialog]");
  await generate("开始规划", "「第一卷」已生成 2 章提纲。已有正文的 1 章原样留下。");
  expect(await written()).toBe("第一句。");
  await press("第3章 初露锋芒");

  // A written chapter gets its synopsis elsewhere.
  await press("第1章");
  await pressGrey("本章正文");
  await sees("请先到「章纲规划」写上梗概");
});

test("whoever types while the volume is planned loses no key", async () => {
  await createProject("长篇小说", "边写边规划");
  await press("第1章");
  await press("本卷提纲");
  await sees("生成中");
  await app.page.focus(TEXT);
  await app.page.keyboard.type("雨停了。");
  givePlan();
  await sees("第2章 初露锋芒");
  await sees("· 已保存 刚刚");
  await app.page.keyboard.type("他把灯举高。");
  expect(await written()).toBe("雨停了。他把灯举高。");
  await pressSaveKeys();
  await sees("章节已保存");
  const chapters = await app.page.evaluate(async () => {
    const [newest] = await api.projects.list();
    const project = newest && (await api.projects.get(newest.id));
    return project?.volumes[0]?.chapters.map(({ title, content }) => [title, content]);
  });
  expect(chapters).toEqual([
    ["第1章 觉醒之夜", "雨停了。他把灯举高。"],
    ["第2章 初露锋芒", ""],
    ["第3章", ""],
  ]);
});

test("chapters are deleted one after the other by keyboard", async () => {
  await createProject("长篇小说", "删繁就简");
  const keys = async (...names: KeyInput[]) => {
    for (const name of names) await app.page.keyboard.press(name);
  };
  await app.page.focus("[title=第1章] + * [aria-label=章节操作]");
  for (const next of ["第2章", "第3章"]) {
    await keys("Enter");
    await app.page.waitForSelector("[role=menuitem]:focus");
    await keys("ArrowDown", "Enter");
    await app.page.waitForSelector("[role=dialog]:focus");
    await keys("Tab", "Tab", "Tab", "Enter");
    await app.page.waitForSelector(`[title=${next}] + * :focus`);
  }
});

test("typed text is stored before another chapter or page shows", async () => {
  await createProject("长篇小说", "潮信");
  await press("第1章");
  await app.page.focus(TEXT);
  await app.page.keyboard.type("第一句。");
  await press("第2章");
  await expect.poll(written).toBe("");
  await app.page.focus(TEXT);
  await app.page.keyboard.type("第二句。");
  await app.page.locator("nav ::-p-text(对话)").click();
  // The address changes at once, the page only after the save.
  await expect.poll(() => app.page.$eval("header b", (page) => page.textContent)).toBe("对话");
  const texts = await app.page.evaluate(async () => {
    const [newest] = await api.projects.list();
    const project = newest && (await api.projects.get(newest.id));
    return project?.volumes[0]?.chapters.map(({ content }) => content);
  });
  expect(texts).toEqual(["第一句。", "第二句。", ""]);
});
