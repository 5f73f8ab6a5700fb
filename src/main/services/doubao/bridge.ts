import type { DoubaoVideoTask } from "../../../shared/types/doubao.ts";
import { asRecord } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { withoutSecrets } from "../../base/withoutSecrets.ts";
import { secretsIn } from "./cookies.ts";

const HEALTH_LIMIT_MS = 8_000;
const GENERATION_LIMIT_MS = 180_000;

/** The service that the user runs and that speaks to Doubao with an account's cookie. */
function addressOf(bridgeBaseUrl: string, path: string): string {
  return `${bridgeBaseUrl.replace(/\/$/, "")}${path}`;
}

function cookieHeader(cookie: string): Record<string, string> {
  return cookie ? { "X-Doubao-Cookie": cookie } : {};
}

/** The HTTP status of the bridge's health check; fails when there is no answer. */
export async function bridgeHealth(bridgeBaseUrl: string, cookie: string): Promise<number> {
  const address = addressOf(bridgeBaseUrl, "/health");
  return (await fetchWhole(address, HEALTH_LIMIT_MS, { headers: cookieHeader(cookie) })).status;
}

/** The video's address, or nothing when the bridge only took the order. */
export async function generateOnBridge(
  bridgeBaseUrl: string,
  { prompt, model, ratio, durationSec }: DoubaoVideoTask,
  cookie: string,
): Promise<string | undefined> {
  const answer = await fetchWhole(
    addressOf(bridgeBaseUrl, "/v1/videos/generations"),
    GENERATION_LIMIT_MS,
    {
      method: "POST",
      headers: { "Content-Type": "application/json", ...cookieHeader(cookie) },
      body: JSON.stringify({ prompt, model, ratio, duration: durationSec }),
    },
  );
  const reply = parseJson(textIn(answer.body));
  const { error, video_url, url, data, task_id } = asRecord(reply);
  if (!answer.ok || !reply) {
    const reason = withoutSecrets(asText(error), secretsIn(cookie));
    throw new Error(reason || `桥接返回 HTTP ${answer.status}`);
  }
  const address = asText(video_url) || asText(url) || asText(asRecord(data).url);
  if (!address && !asText(task_id)) throw new Error("桥接未返回视频地址或任务 id");
  return address || undefined;
}
