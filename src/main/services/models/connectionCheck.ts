import type { ProviderConfig, TestProviderResult } from "../../../shared/types/settings.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { requestFailure } from "../../base/httpFailure.ts";
import { quoted } from "../../base/withoutSecrets.ts";
import { authHeaders, chatCompletionsUrl } from "./channels.ts";
import { readReply } from "./completion.ts";
import { adviceWithoutAnswer, Refusal } from "./refusal.ts";

const TIME_LIMIT_MS = 20_000;

/** Sends one tiny request to a channel, saved or not. Every failure is told in the result. */
export async function testProvider(provider: ProviderConfig): Promise<TestProviderResult> {
  const { apiKey, models } = provider;
  if (!apiKey) return { ok: false, latencyMs: 0, message: "未填写 API Key" };
  const startedAt = performance.now();
  const elapsed = () => Math.round(performance.now() - startedAt);
  try {
    const answer = await fetchWhole(chatCompletionsUrl(provider), TIME_LIMIT_MS, {
      method: "POST",
      headers: authHeaders(provider),
      body: JSON.stringify({
        model: models[0] || "gpt-4o-mini",
        messages: [{ role: "user", content: "ping" }],
        max_tokens: 5,
      }),
    });
    const latencyMs = elapsed();
    const body = textIn(answer.body);
    if (!answer.ok) throw new Refusal(answer.status, body);
    const sample = quoted(readReply(body).text, [apiKey], 40);
    return {
      ok: true,
      latencyMs,
      message: `连接成功（${latencyMs}ms）`,
      ...(sample && { modelSample: sample }),
    };
  } catch (error) {
    return { ok: false, latencyMs: elapsed(), ...explained(error, apiKey) };
  }
}

function explained(error: unknown, apiKey: string): Pick<TestProviderResult, "message" | "advice"> {
  if (error instanceof Refusal) {
    const { status, said, advice } = error;
    const words = quoted(said, [apiKey], 300) || "调用失败";
    return { message: status === 200 ? words : `HTTP ${status}：${words}`, advice };
  }
  const { message, kind } = requestFailure(error);
  return { message: `连接失败：${message}`, advice: adviceWithoutAnswer(kind) };
}
