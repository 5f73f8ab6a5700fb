import { messageOf } from "../../../shared/messageOf.ts";
import { cutText } from "../../../shared/text.ts";
import type { ProviderConfig, TestProviderResult } from "../../../shared/types/settings.ts";
import { requestFailure, timeLimit } from "../../base/http.ts";
import { withoutSecrets } from "../../base/withoutSecrets.ts";
import { authHeaders, chatCompletionsUrl } from "./channels.ts";
import { readReply } from "./completion.ts";

const TIME_LIMIT_MS = 20_000;

const MEND_KEY = "请检查 API Key 是否填对、是否仍然有效。";
const MEND_ADDRESS = "请检查 API 地址，它通常以 /v1 结尾。";
const ADVICE: Record<number, string> = { 401: MEND_KEY, 403: MEND_KEY, 404: MEND_ADDRESS };

/** Sends one tiny request to a channel, saved or not. Every failure is told in the result. */
export async function testProvider(provider: ProviderConfig): Promise<TestProviderResult> {
  const startedAt = performance.now();
  const elapsed = () => Math.round(performance.now() - startedAt);
  const failed = (latencyMs: number, message: string, advice?: string): TestProviderResult => ({
    ok: false,
    latencyMs,
    message,
    ...(advice && { advice }),
  });
  const readBody = async (response: Response) =>
    withoutSecrets(await response.text(), [provider.apiKey]);
  if (!provider.apiKey) return failed(0, "未填写 API Key");

  let response: Response;
  let latencyMs: number;
  try {
    response = await fetch(chatCompletionsUrl(provider), {
      method: "POST",
      headers: authHeaders(provider),
      body: JSON.stringify({
        model: provider.models[0] || "gpt-4o-mini",
        messages: [{ role: "user", content: "ping" }],
        max_tokens: 5,
      }),
      signal: timeLimit(TIME_LIMIT_MS),
    });
    latencyMs = elapsed();
    if (!response.ok) {
      const detail = cutText(await readBody(response), 300) || "调用失败";
      return failed(latencyMs, `HTTP ${response.status}：${detail}`, ADVICE[response.status]);
    }
  } catch (error) {
    return failed(elapsed(), `连接失败：${requestFailure(error).message}`, MEND_ADDRESS);
  }

  // The status has settled it: a reply that breaks off only costs the sample.
  const body = await readBody(response).catch(() => "");
  try {
    const { text } = readReply(body);
    return {
      ok: true,
      latencyMs,
      message: `连接成功（${latencyMs}ms）`,
      ...(text && { modelSample: cutText(text, 40) }),
    };
  } catch (error) {
    // A web page, or a failure told in place of a reply.
    return failed(latencyMs, messageOf(error));
  }
}
