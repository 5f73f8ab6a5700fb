import { expect, test } from "vitest";
import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import { setSettings } from "../settings/settings.ts";
import { startTestAccount } from "./testAccount.ts";

const names = (count: number) => Array.from({ length: count }, (_, n) => `text-embedding-${n}`);

test.each<[string, offered: string[], inUse: string | null, used: string, isNamed: boolean]>([
  ["the model in use stays", [...names(400), "deepseek-chat", "mine"], "mine", "mine", false],
  ["else the preferred one answers", [...names(64), "deepseek-chat"], null, "deepseek-chat", false],
  ["one that took its place is named", ["a", "deepseek-chat"], "gone", "deepseek-chat", true],
  ["else the first that writes text", [...names(60), "qwen-plus"], null, "qwen-plus", true],
])("a key is bound: %s", async (_, offered, inUse, used, isNamed) => {
  const { gateway, core } = await startTestAccount();
  setSettings({ activeProviderId: GATEWAY_CHANNEL_ID, activeModel: inUse });
  gateway.fault = (call) =>
    call === "GET /v1/models"
      ? { status: 200, body: JSON.stringify({ data: offered.map((id) => ({ id })) }) }
      : undefined;
  const { message, models = [] } = await core.invoke("account.apiKeySet", { apiKey: "sk-1" });
  expect([models[0], models.length]).toEqual([used, Math.min(offered.length, 50)]);
  expect(message.endsWith(`现在使用模型「${used}」`)).toBe(isNamed);
  expect(await core.invoke("settings.get")).toMatchObject({ activeModel: used });
});
