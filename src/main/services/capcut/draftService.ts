import { messageOf } from "../../../shared/messageOf.ts";
import { asRecord } from "../../base/asRecord.ts";
import { fetchWhole, jsonIn } from "../../base/http.ts";
import type { CapcutPayload } from "./payload.ts";

const PATHS = ["/api/draft/create", "/v1/draft/create"];
const TIME_LIMIT_MS = 30_000;

/** Has the draft service make a draft; answers its address, if the service tells one. */
export async function createOnService(
  baseUrl: string,
  apiKey: string,
  payload: CapcutPayload,
): Promise<string | undefined> {
  let failure = "";
  for (const path of PATHS) {
    try {
      const { ok, status, body } = await fetchWhole(
        baseUrl.replace(/\/$/, "") + path,
        TIME_LIMIT_MS,
        {
          method: "POST",
          headers: {
            "Content-Type": "application/json",
            ...(apiKey && { Authorization: `Bearer ${apiKey}` }),
          },
          body: JSON.stringify(payload),
        },
      );
      if (!ok) throw new Error(`HTTP ${status}`);
      return addressIn(jsonIn(body));
    } catch (error) {
      failure = messageOf(error);
    }
  }
  throw new Error(failure);
}

function addressIn(reply: unknown): string | undefined {
  if (reply === null) throw new Error("服务器返回的内容无法识别。");
  const { url, draftUrl } = asRecord(reply);
  return [url, draftUrl].find((address) => typeof address === "string");
}
