import { BRAND, DEFAULT_UPDATE_FEED } from "../../../shared/brand.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { readAs, text } from "../../../shared/shape.ts";
import { clip } from "../../../shared/text.ts";
import type { UpdateInfo } from "../../../shared/types/catalog.ts";
import { asText } from "../../base/asText.ts";
import { handle } from "../../base/handlers.ts";
import { getJson } from "../../base/http.ts";
import { getSettings, noteInSettings } from "../settings/settings.ts";

const TIME_LIMIT_MS = 8_000;
const LONGEST_VERSION = 40;

export function registerUpdatesIpc(): void {
  handle("updates", { check: () => checkUpdate() });
}

/** Asks the feed every time. Never fails: `error` tells why there is no answer. */
export async function checkUpdate(): Promise<UpdateInfo> {
  const feedUrl = (await getSettings()).updateFeedUrl.trim() || DEFAULT_UPDATE_FEED;
  const checkedAt = new Date().toISOString();
  noteInSettings({ lastUpdateCheck: checkedAt });
  const current = { currentVersion: BRAND.version, feedUrl, checkedAt };
  try {
    return { ...(await readFeed(feedUrl)), ...current };
  } catch (error) {
    return {
      available: false,
      latestVersion: BRAND.version,
      ...current,
      error: messageOf(error),
    };
  }
}

async function readFeed(
  feedUrl: string,
): Promise<Omit<UpdateInfo, "currentVersion" | "feedUrl" | "checkedAt">> {
  const headers = { Accept: "application/json", "X-Client-Version": BRAND.version };
  const feed = await getJson(feedUrl, TIME_LIMIT_MS, { headers });
  const { version, latestVersion, notes, url, downloadUrl, publishedAt } = isRecord(feed)
    ? feed
    : {};
  const latest = (asText(version) || asText(latestVersion)).trim();
  if (!latest) throw new Error("更新信息里没有版本号。");
  return {
    available: compareVersion(latest, BRAND.version) > 0,
    latestVersion: clip(latest, LONGEST_VERSION),
    notes: readAs(text(), notes)?.value || undefined,
    downloadUrl: asText(url) || asText(downloadUrl) || undefined,
    publishedAt: asText(publishedAt) || undefined,
  };
}

/** Above 0 when `a` is the newer version, below 0 when it is the older one. */
export function compareVersion(a: string, b: string): number {
  const left = normalizeVersion(a);
  const right = normalizeVersion(b);
  for (let place = 0; place < Math.max(left.length, right.length); place += 1) {
    const difference = (left[place] ?? 0) - (right[place] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

function normalizeVersion(version: string): number[] {
  return version
    .replace(/^v/i, "")
    .split(/[.+-]/)
    .map((piece) => Number.parseInt(piece, 10) || 0);
}
