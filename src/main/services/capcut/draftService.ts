import { MAY_BE_MADE } from "../../../shared/capcutFailure.ts";
import { askToMake } from "../../base/askToMake.ts";
import { asRecord } from "../../base/asRecord.ts";
import { failureWords } from "../../base/failureWords.ts";
import { jsonIn, textIn } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { quoted } from "../../base/withoutSecrets.ts";
import type { CapcutPayload } from "./payload.ts";

const PATHS = ["/api/draft/create", "/v1/draft/create"];
const TIME_LIMIT_MS = 120_000;
const WORDS_LENGTH = 300;

/** The service knows no such address. */
const WRONG_PATH = [404, 405];

/** The service has decided, or may have: another address would make a second draft. */
class LastWord extends Error {}

/** Nothing was made. When no other address makes it either, the first such reason is told. */
class Refused extends Error {}

/** Has the draft service make a draft; answers its address, if the service tells one. */
export async function createOnService(
  baseUrl: string,
  apiKey: string,
  payload: CapcutPayload,
): Promise<string | undefined> {
  let failure: unknown;
  for (const path of PATHS) {
    try {
      return await createAt(baseUrl.replace(/\/$/, "") + path, apiKey, payload);
    } catch (error) {
      if (error instanceof LastWord) throw error;
      if (!(failure instanceof Refused)) failure = error;
    }
  }
  throw failure;
}

async function createAt(
  address: string,
  apiKey: string,
  payload: CapcutPayload,
): Promise<string | undefined> {
  const { ok, status, body } = await askToMake(
    address,
    TIME_LIMIT_MS,
    {
      method: "POST",
      headers: {
        "Content-Type": "application/json",
        ...(apiKey && { Authorization: `Bearer ${apiKey}` }),
      },
      body: JSON.stringify(payload),
      addressField: "CapCut Mate 接口地址",
    },
    new LastWord(MAY_BE_MADE),
  );
  const reply = ok ? jsonIn(body) : parseJson(textIn(body));
  const failed = ok ? failedStatusIn(reply) : status;
  if (!failed) return addressIn(reply, apiKey);
  if (WRONG_PATH.includes(failed)) throw new Error(`HTTP ${failed}`);
  const words = wordsIn(reply, apiKey);
  throw words && failed >= 500 ? new LastWord(words) : new Refused(words || `HTTP ${failed}`);
}

/** Some gateways answer everything with 200, and tell the status within. */
function failedStatusIn(reply: unknown): number | undefined {
  const code = Number(asRecord(reply).code);
  return code >= 400 && code < 600 ? code : undefined;
}

function addressIn(reply: unknown, apiKey: string): string | undefined {
  if (reply === null) throw new Error("服务器返回的内容无法识别。");
  const { url, draftUrl, success, error } = asRecord(reply);
  const address = [url, draftUrl].find((text) => typeof text === "string");
  if (success === false || (!address && failureWords({ error }))) {
    throw new LastWord(wordsIn(reply, apiKey) || "草稿服务拒绝了这份草稿，没有说明原因");
  }
  return address;
}

function wordsIn(reply: unknown, apiKey: string): string {
  return quoted(failureWords(reply), [apiKey], WORDS_LENGTH);
}
