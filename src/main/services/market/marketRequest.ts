import { setTimeout as pause } from "node:timers/promises";
import { fetchWhole, type HttpAnswer, jsonIn } from "../../base/http.ts";
import { serviceAddress } from "../../base/serviceAddress.ts";

const ATTEMPT_LIMIT_MS = 15_000;
const DOWNLOAD_LIMIT_MS = 60_000;
const PAUSE_MS = 800;

const marketUrl = serviceAddress("INKWREN_MARKET_URL", "https://skillhub.example");

const HEADERS = {
  "Content-Type": "application/json",
  "X-Client-User-Id": "inkwren-desktop-client",
};

/** Asks the public market. Whatever goes wrong is tried again, a refusal included. */
export async function getJson(path: string, retries = 1): Promise<unknown> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await askOnce(path);
    } catch (error) {
      if (attempt > retries) throw error;
      await pause(PAUSE_MS * attempt);
    }
  }
}

async function askOnce(path: string): Promise<unknown> {
  const { ok, status, body } = await ask(path, ATTEMPT_LIMIT_MS);
  if (!ok) throw new Error(`HTTP ${status}`);
  return jsonIn(body);
}

/** A skill's package, whole and in memory. */
export async function downloadZip(slug: string, namespace: string): Promise<Buffer> {
  const query = new URLSearchParams({ slug, ...(namespace && { namespace }) });
  const { ok, status, body } = await ask(`/api/v1/download?${query}`, DOWNLOAD_LIMIT_MS);
  if (!ok) throw new Error(`下载失败（HTTP ${status}）`);
  return body;
}

function ask(path: string, limitMs: number): Promise<HttpAnswer> {
  return fetchWhole(`${marketUrl()}${path}`, limitMs, { headers: HEADERS });
}
