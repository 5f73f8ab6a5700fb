import type { DoubaoVideoTask } from "../../../shared/types/doubao.ts";
import { askToMake } from "../../base/askToMake.ts";
import { asRecord, recordsIn } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { failureWords } from "../../base/failureWords.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { withoutSecrets } from "../../base/withoutSecrets.ts";
import { secretsIn } from "./cookies.ts";

const HEALTH_LIMIT_MS = 8_000;
const GENERATION_LIMIT_MS = 180_000;
const ADDRESS_FIELD = "本地桥接地址";
const MAY_BE_MADE = "没有等到桥接的答复，视频可能仍会生成，请先到豆包里查看";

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
  const request = { headers: cookieHeader(cookie), addressField: ADDRESS_FIELD };
  return (await fetchWhole(address, HEALTH_LIMIT_MS, request)).status;
}

/** The video's address, or nothing when the bridge only took the order. */
export async function generateOnBridge(
  bridgeBaseUrl: string,
  { prompt, model, ratio, durationSec }: DoubaoVideoTask,
  cookie: string,
): Promise<string | undefined> {
  const answer = await askToMake(
    addressOf(bridgeBaseUrl, "/v1/videos/generations"),
    GENERATION_LIMIT_MS,
    {
      method: "POST",
      headers: { "Content-Type": "application/json", ...cookieHeader(cookie) },
      body: JSON.stringify({ prompt, model, ratio, duration: durationSec }),
      addressField: ADDRESS_FIELD,
    },
    new Error(MAY_BE_MADE),
  );
  const reply = parseJson(textIn(answer.body));
  const { video_url, url, data, task_id } = asRecord(reply);
  if (answer.ok) {
    const [first] = recordsIn(data);
    const addresses = [video_url, url, asRecord(data).url, first?.url].map(asText);
    const address = addresses.find(Boolean);
    if (address || asText(task_id)) return address;
  }
  const words = withoutSecrets(failureWords(reply), secretsIn(cookie));
  const isSilent = answer.ok && reply;
  throw new Error(
    words || (isSilent ? "桥接未返回视频地址或任务 id" : `桥接返回 HTTP ${answer.status}`),
  );
}
