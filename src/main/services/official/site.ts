import { BRAND } from "../../../shared/brand.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { asRecord } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { serviceAddress } from "../../base/serviceAddress.ts";

export const siteUrl = serviceAddress("INKWREN_SITE_URL", BRAND.siteUrl);

const TIME_LIMIT_MS = 15_000;
const HEADERS = { Accept: "application/json", "X-Client": "Inkwren-Desktop/2.0.1" };

/** `data` is null when the site sent nothing or no JSON; `status` is 0 when it didn't answer. */
export type SiteAnswer =
  { ok: true; status: number; data: unknown } | { ok: false; status: number; error: string };

/** Asks the official site's API. Never fails. */
export async function askSite(path: string): Promise<SiteAnswer> {
  try {
    const answer = await fetchWhole(`${siteUrl()}${path}`, TIME_LIMIT_MS, { headers: HEADERS });
    const { ok, status } = answer;
    const data = parseJson(textIn(answer.body)) ?? null;
    if (ok) return { ok, status, data };
    const { message, error } = asRecord(data);
    return { ok, status, error: asText(message) || asText(error) || `HTTP ${status}` };
  } catch (error) {
    return { ok: false, status: 0, error: messageOf(error) };
  }
}
