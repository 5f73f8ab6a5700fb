import { afterAll, beforeAll, expect, test } from "vitest";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";
import { systemBrowser } from "./systemBrowser.ts";

const browser = systemBrowser();

let app: App;
let projectId: string;
const { open, press, sees, shown, type } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({
    width: 1080,
    height: 700,
    env: browser.env,
    model: {},
  });
  projectId = await app.page.evaluate(async () => {
    const init = { kind: "short_drama", title: "雨夜归人", premise: "", target: {} } as const;
    const { id, volumes } = await api.projects.create(init);
    const content = "第1场 祠堂·夜\n苏尘跪在青石板上。";
    await api.projects.updateChapter(id, volumes[0]?.chapters[0]?.id ?? "", { content });
    location.hash = `#/scriptWriter/${id}`;
    return id;
  });
});
afterAll(async () => {
  await app?.close();
  browser.remove();
});

const shots = () =>
  app.page.evaluate(
    async (id) => (await api.projects.get(id))?.volumes[0]?.chapters[0]?.shots ?? [],
    projectId,
  );
/** What was pressed is gone by then. */
const keepsFocus = () =>
  expect.poll(() => app.page.evaluate(() => document.activeElement?.localName)).not.toBe("body");
/** Adds words at the end of a cell. */
async function typeIn(cell: string, words: string): Promise<void> {
  await app.page.focus(`[aria-label="镜头 ${cell}"]`);
  await app.page.keyboard.down("Control");
  await app.page.keyboard.press("End");
  await app.page.keyboard.up("Control");
  await app.page.keyboard.type(words);
}

test("a script becomes shots, which keep what is typed into them", async () => {
  await press("解析并拆场");
  await sees("祠堂受辱");
  await press("去生成分镜");
  await sees("还没有分镜");
  await keepsFocus();
  await press("生成分镜");
  await sees("金光从祠堂中央炸开");

  await typeIn("1 的台词", "他笑了。");
  await typeIn("2 的提示词", ", slow");
  await typeIn("3 的台词", "走。");
  // Nobody leaves this cell: the page goes with it.
  await app.page.evaluate(() => {
    location.hash = "#/home";
  });
  const typed = async () => {
    const [one, two, three] = await shots();
    return [one?.dialogue, two?.visualPrompt, three?.dialogue];
  };
  const prompt = "wide shot, golden light burst, dark hall, falling snow, slow";
  await expect.poll(typed).toEqual(["「废物？」他笑了。", prompt, "「牙，我敲定了。」走。"]);
});

test("a shot is handed to the Doubao page and filled back", async () => {
  await app.page.evaluate((id) => {
    location.hash = `#/scriptWriter/${id}/shots`;
  }, projectId);
  await press("生成视频");
  await sees("还没有生成任务");
  await keepsFocus();
  await press("生成（豆包免费）");
  await sees("已复制提示词并打开豆包网页，生成后回到此处「回填视频链接」");
  expect(browser.opened()).toMatch(/^https:.+\n$/);
  await press("回填视频链接");
  await app.page.waitForSelector("[aria-label=视频链接或本地路径]:focus");
  await app.page.keyboard.type("雨夜的灯塔\n");
  await sees("视频链接需为 http(s) 地址、file:// 或本地路径");
  await app.page.keyboard.down("Control");
  await app.page.keyboard.press("a");
  await app.page.keyboard.up("Control");
  await app.page.keyboard.type("file:///home/雨夜.mp4\n");
  await sees("共 1 · 完成 1 · 待回填 0");
  await keepsFocus();
  await press("file:///home/雨夜.mp4");
  await sees("本地视频：file:///home/雨夜.mp4");
  const [task] = await app.page.evaluate(() => api.doubao.tasks());
  const [shot] = await shots();
  expect(task).toMatchObject({
    nodeId: shot?.id,
    prompt: `${shot?.visualPrompt}\n台词：${shot?.dialogue}`,
    status: "done",
  });

  browser.breakDown();
  await press("生成（豆包免费）");
  await sees("系统浏览器没有打开");
  await sees("共 2 · 完成 1 · 待回填 1");

  // The next day, on the page for the tasks of all works.
  await app.page.evaluate(() => {
    location.hash = "#/tasks";
  });
  await press("视频任务");
  await press("回填视频链接");
  await app.page.waitForSelector("[aria-label=视频链接或本地路径]:focus");
  await app.page.keyboard.type("https://v.example/2.mp4\n");
  await sees("已回填视频链接");
  expect(await app.page.evaluate(() => api.doubao.tasks())).toMatchObject([
    { status: "done", videoUrl: "https://v.example/2.mp4" },
    { status: "done" },
  ]);
  await app.page.goBack();
  await press("生成视频");
});

test("parameters written into a shot twice stand there once", async () => {
  const [before] = await shots();
  await press("视频 API 通道");
  for (const ratio of ["9:16", "1:1"]) {
    await press(ratio);
    await press("写入镜头提示词");
    const written = `${before?.visualPrompt}\n【参数】视频模型未选 · ${ratio} · 1080p · 10s`;
    await expect.poll(async () => (await shots())[0]?.visualPrompt).toBe(written);
    const box = () =>
      app.page.$eval("[role=tabpanel]:not([hidden]) textarea", ({ value }) => value);
    await expect.poll(box).toBe(`${before?.visualPrompt}\n台词：${before?.dialogue}`);
  }
});

test("shots of an older script say so until they are kept or made anew", async () => {
  const changeScript = (line: string) =>
    app.page.evaluate(
      async (id, content) => {
        const project = await api.projects.get(id);
        const chapterId = project?.volumes[0]?.chapters[0]?.id ?? "";
        await api.projects.updateChapter(id, chapterId, { content });
        location.hash = `#/workbench/${id}/${chapterId}`;
      },
      projectId,
      `第1场 祠堂·夜\n${line}`,
    );
  await changeScript("苏尘跪在青石板上！他没有动。");
  await press("场镜结构");
  await sees("剧本后来改过");
  await press("不用重做");
  await expect.poll(shown).not.toContain("剧本后来改过");
  await open(`capcut/${projectId}`);
  await sees("一键生成剪映草稿");
  expect(await shown()).not.toContain("剧本后来改过");

  await changeScript("苏尘转身就走。");
  await open(`scriptWriter/${projectId}/shots`);
  await sees("剧本后来改过");
  await press("去解析并拆场");
  await press("解析并拆场");
  await press("确认覆盖并解析");
  await press("去生成分镜");
  await expect.poll(shown).not.toContain("剧本后来改过");
  // The changed script may not be saved yet.
  await open(`scriptWriter/${projectId}/parse`);
  await type("剧本", "第1场 祠堂·夜");
  await open(`scriptWriter/${projectId}/shots`);
  await sees("剧本后来改过");
});
