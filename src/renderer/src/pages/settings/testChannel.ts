import { messageOf } from "../../../../shared/messageOf.ts";
import type { ProviderConfig, TestProviderResult } from "../../../../shared/types/settings.ts";
import { api } from "../../api/bridge.ts";

/** Asks a channel, saved or not, for a sign of life. Never fails. */
export async function testChannel(channel: ProviderConfig): Promise<TestProviderResult> {
  try {
    const result = await api.settings.testProvider(channel);
    return { ...result, message: withoutMarkup(result.message) };
  } catch (error) {
    return { ok: false, latencyMs: 0, message: messageOf(error, "测试失败") };
  }
}

/** Servers refuse with whole web pages: only their words tell the creator anything. */
export function withoutMarkup(message: string): string {
  if (!/<(!doctype|html)\b/i.test(message)) return message;
  return message
    .replace(/<(style|script)\b.*?(<\/\1>|$)|<[^>]*(>|$)/gis, " ")
    .replace(/\s+/g, " ")
    .trim();
}

/** One line on how a connectivity test went. */
export function testResultText({ message, latencyMs, modelSample }: TestProviderResult): string {
  return [message, latencyMs && `${latencyMs}ms`, modelSample && `示例：${modelSample}`]
    .filter(Boolean)
    .join(" · ");
}
