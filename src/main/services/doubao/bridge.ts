import { isRecord } from "../../../shared/isRecord.ts";
import type { DoubaoVideoTask } from "../../../shared/types/doubao.ts";
import { asText } from "../../base/asText.ts";
import { requestFailure, timeLimit } from "../../base/http.ts";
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
  try {
    const response = await fetch(addressOf(bridgeBaseUrl, "/health"), {
      headers: cookieHeader(cookie),
      signal: timeLimit(HEALTH_LIMIT_MS),
    });
    await response.body?.cancel();
    return response.status;
  } catch (error) {
    throw requestFailure(error);
  }
}

/** The video's address, or nothing when the bridge only took the order. */
export async function generateOnBridge(
  bridgeBaseUrl: string,
  { prompt, model, ratio, durationSec }: DoubaoVideoTask,
  cookie: string,
): Promise<string | undefined> {
  const { status, body } = await post(
    addressOf(bridgeBaseUrl, "/v1/videos/generations"),
    { prompt, model, ratio, duration: durationSec },
    cookie,
  );
  const reply = parse(body);
  if (status < 200 || status > 299 || !reply) {
    const reason = isRecord(reply) ? asText(reply.error) : "";
    throw new Error(withoutSecrets(reason, secretsIn(cookie)) || `桥接返回 HTTP ${status}`);
  }
  const { video_url, url, data, task_id } = isRecord(reply) ? reply : {};
  const address = asText(video_url) || asText(url) || (isRecord(data) ? asText(data.url) : "");
  if (!address && !asText(task_id)) throw new Error("桥接未返回视频地址或任务 id");
  return address || undefined;
}

async function post(address: string, request: object, cookie: string) {
  try {
    const response = await fetch(address, {
      method: "POST",
      headers: { "Content-Type": "application/json", ...cookieHeader(cookie) },
      body: JSON.stringify(request),
      signal: timeLimit(GENERATION_LIMIT_MS),
    });
    return { status: response.status, body: await response.text() };
  } catch (error) {
    throw requestFailure(error);
  }
}

function parse(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}
