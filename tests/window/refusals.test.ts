import { afterAll, beforeAll, expect, test } from "vitest";
import type { MockReply } from "../../src/main/selfcheck/mockLlm.ts";
import { handsOn } from "./hands.ts";
import { type App, launchApp } from "./launch.ts";

let app: App;
let answer: MockReply;
const { press, sees, open, shown } = handsOn(() => app.page);
beforeAll(async () => {
  app = await launchApp({ model: { reply: () => answer } });
});
afterAll(() => app?.close());

test("a refusal names its cause, and a button leads to what the settings can mend", async () => {
  const cases: [number, string, title: string, advice: string, button?: string][] = [
    [403, "insufficient_user_quota", "生成失败", "请到服务商那里充值"],
    [400, "content_filter", "生成失败", "可以换个说法再试"],
    [400, "max_tokens is too large", "maxTokens 太高", "这个模型的上限", "去调低 maxTokens"],
    [401, "", "密钥没有被接受", "是否仍然有效", "去检查密钥"],
    [404, "", "连不上模型服务", "通常以 /v1 结尾", "去检查地址"],
  ];
  await open("polish");
  await app.page.locator("main textarea").fill("雨停了。他没有回头，他没有回头看。");
  for (const [status, body, title, advice, button] of cases) {
    answer = { status, body };
    await press(advice === cases[0]?.[3] ? "开始润色" : "重试");
    await sees(advice);
    const buttons = await app.page.$$eval("[role=alert] button", (all) =>
      all.map(({ textContent }) => textContent),
    );
    expect(buttons).toEqual(button ? [button, "重试"] : ["重试"]);
    expect(await shown()).toContain(title);
    await app.screenshot(`refusal-${status}-${title}`);
  }
  await press("去检查地址");
  await sees("AI 供应商");
});

test("the button stands wherever a run is followed", async () => {
  answer = { status: 400, body: "max_tokens is too large" };
  const work = await app.page.evaluate(async () => {
    const init = { kind: "novel", title: "长夜", premise: "守灯人之子", target: {} } as const;
    const { id: projectId } = await api.projects.create(init);
    const { id: sessionId } = await api.sessions.create({ title: "夜谈", projectId });
    await api.sessions.chat({ sessionId, content: "/大纲" });
    return projectId;
  });
  await open("outlinePlan");
  await app.page.locator(`main select:has([value="${work}"])`).fill(work);
  await press("生成全书大纲");
  await press("去调低 maxTokens");
  await sees("生成偏好");
  await open("chat");
  await app.page.locator("::-p-text(夜谈)").click();
  await press("去调低 maxTokens");
  await sees("生成偏好");
});
