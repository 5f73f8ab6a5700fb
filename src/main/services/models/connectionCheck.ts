import { cutText } from "../../../shared/text.ts";
import type { ProviderConfig, TestProviderResult } from "../../../shared/types/settings.ts";
import { requestFailure, timeLimit } from "../../base/http.ts";
import { authHeaders, chatCompletionsUrl } from "./channels.ts";
import { extractText, parseJson } from "./completion.ts";

const TIME_LIMIT_MS = 20_000;

/** Sends one tiny request to a channel, saved or not. Every failure is told in the result. */
export async function testProvider(provider: ProviderConfig): Promise<TestProviderResult> {
  const startedAt = performance.now();
  const elapsed = () => Math.round(performance.now() - startedAt);
  if (!provider.apiKey) return { ok: false, latencyMs: 0, message: "未填写 API Key" };
  try {
    const response = await fetch(chatCompletionsUrl(provider), {
      method: "POST",
      headers: authHeaders(provider),
      body: JSON.stringify({
        model: provider.models[0] || "gpt-4o-mini",
        messages: [{ role: "user", content: "ping" }],
        max_tokens: 5,
      }),
      signal: timeLimit(TIME_LIMIT_MS),
    });
    const latencyMs = elapsed();
    if (!response.ok) {
      const detail = cutText(await response.text(), 300) || "调用失败";
      return { ok: false, latencyMs, message: `HTTP ${response.status}：${detail}` };
    }
    // The status has settled it: a reply that breaks off only costs the sample.
    const reply = extractText(parseJson(await response.text().catch(() => "")));
    return {
      ok: true,
      latencyMs,
      message: `连接成功（${latencyMs}ms）`,
      ...(reply && { modelSample: cutText(reply, 40) }),
    };
  } catch (error) {
    const message = `连接失败：${requestFailure(error).message}`;
    return { ok: false, latencyMs: elapsed(), message };
  }
}
