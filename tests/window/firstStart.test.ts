import { afterAll, beforeAll, expect, test } from "vitest";
import { type MockLlm, startMockLlm } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

const STORY = "雨夜，守灯人的儿子在沉船名册里读到了父亲的名字。写成小说";

let app: App;
/** The creator's own provider. */
let provider: MockLlm;
const { press, goTo, sees, shown, type } = handsOn(() => app.page);
beforeAll(async () => {
  provider = await startMockLlm();
  app = await launchApp();
});
afterAll(async () => {
  await app?.close();
  await provider?.close();
});

/** Presses what the page itself advises. */
async function takeAdvice(): Promise<string> {
  const advised = async () => /里点「(.+?)」/.exec((await shown()) ?? "")?.[1] ?? "";
  await expect.poll(advised).not.toBe("");
  const name = await advised();
  await press(name);
  return name;
}

test("from the first start without a key to a written chapter, by what the pages offer", async () => {
  await type("故事灵感", STORY);
  await press("生成剧本");
  await takeAdvice();
  await sees("填写自己的 API Key");
  expect(await app.page.$eval("main textarea", ({ value }) => value)).toBe(STORY);

  await press("去接入");
  await press("接入新渠道");
  await press("OpenAI 兼容自定义");
  await type("API 地址（Base URL）", "http://127.0.0.1:9");
  await type("手动添加模型", "lantern-mini");
  await press("连通性测试");
  await sees("连接失败");
  await press("保存渠道");
  await sees("已保存，现在使用这个渠道，但刚才的连通性测试没有通过");
  await app.page.locator("::-p-xpath((//main//button[normalize-space(.)='配置'])[last()])").click();
  await type("API 地址（Base URL）", provider.baseUrl);
  await press("保存渠道");
  await sees("渠道「OpenAI 兼容自定义」已更新");

  await goTo("首页");
  await press("模型与 API 设置");
  await sees("AI 供应商");
  await goTo("首页");
  await press("雨夜长篇小说");
  const taken = [await takeAdvice()];
  await sees("全书大纲 · 完成");
  await sees("选择一个章节开始创作");
  await press("第1章");
  for (const _ of ["plan", "text"]) {
    taken.push(await takeAdvice());
    await sees(`${taken.at(-1)} · 完成`);
  }
  expect(taken).toEqual(["全书大纲", "本卷提纲", "本章正文"]);
  await expect
    .poll(() => app.page.$eval("main .cm-content", (text) => text.textContent))
    .toMatch(/^祠堂的门被一脚踹开/);
});

test.each([
  ["小说工作室", "新建小说", "书名"],
  ["ridu", "新建漫剧", "作品名 *"],
])("%s: Enter in the title of %s goes on to the story", async (page, button, title) => {
  await goTo(page);
  await press(button);
  await type(title, "潮信");
  await app.page.keyboard.press("Enter");
  await app.page.keyboard.type("守灯人之子");
  const story = await app.page.$eval("[aria-modal=true] textarea", (field) => field.value);
  expect(story).toBe("守灯人之子");
  await press("取消");
});
