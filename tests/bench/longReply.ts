/*
 * Measures the page while a long answer streams in and keys go on being pressed. A mock model
 * started here sends the answer; `prepare` makes it the active provider and opens a new
 * conversation, and `measure` asks once and types until the page is no longer busy.
 */
import { setTimeout as pause } from "node:timers/promises";
import { startMockLlm } from "../../src/main/selfcheck/mockLlm.ts";
import { longestFrame } from "./longestFrame.ts";
import type { Row } from "./rows.ts";

const REPLY_LENGTH = 20_000;

const SCENE = `## 第一场　灯塔　夜

雨是在后半夜停的。沈砚把灯芯拧到最低，借着那一线**黄光**翻开名册，纸页潮得发软，墨迹却一笔未散。

> 他没有回头。塔下的潮声正一阵一阵退远。

1. **全景**：灯塔立在雨里
   - 动作：门被推开
   - 对白：你不该看这个
2. **特写**：名册第七行

\`\`\`json
{ "景别": "特写", "时长": 3 }
\`\`\`

`;

/** A hundred pieces of 10 characters a second, while someone goes on typing. */
export const LONG_REPLY: Row = {
  title: "20000 字的回复逐段到来时，最长的一帧（目标不超过 50 毫秒）",
  once: true,
  async prepare({ page }) {
    // `repeat` drops the fraction, so one scene more makes sure of enough text, and `slice` cuts
    // it to exactly 20,000 characters.
    const reply = SCENE.repeat(REPLY_LENGTH / SCENE.length + 1).slice(0, REPLY_LENGTH);
    const model = await startMockLlm({ reply: () => reply, chunkLength: 10, chunkDelayMs: 9 });
    model.server.unref();
    await page.evaluate(async (baseUrl) => {
      const channel = { id: "bench", label: "测量", baseUrl, apiKey: "key", models: ["m"] };
      await api.settings.set({
        providers: [{ ...channel, enabled: true, isCustom: true }],
        activeProviderId: "bench",
        activeModel: "m",
      });
      const { id } = await api.sessions.create({ title: "测量" });
      location.hash = `#/chat/${id}`;
    }, model.baseUrl);
    await page.waitForSelector("textarea:focus");
  },
  measure: (app) =>
    longestFrame(app, async () => {
      const { page } = app;
      await page.keyboard.type("写长些");
      await page.keyboard.press("Enter");
      // Without this wait the loop could look before the answer begins, and end at once.
      await page.waitForSelector("main [aria-busy]");
      while (await page.$("main [aria-busy]")) {
        await page.keyboard.type("雨");
        await pause(100);
      }
    }),
};
