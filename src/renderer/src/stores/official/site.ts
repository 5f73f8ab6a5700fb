import { useCallback } from "react";
import { BRAND } from "../../../../shared/brand.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { OfficialMarketItem, OfficialStatus } from "../../../../shared/types/official.ts";
import { api, hasDesktopBridge } from "../../api/bridge.ts";
import { useToast } from "../ui/ui.ts";

export const SITE_HOST = new URL(BRAND.siteUrl).host;

/** A plain browser shows samples. */
export const SITE_DATA = hasDesktopBridge ? "官网实时数据" : "示例数据";

export function onlineText({ version }: Pick<OfficialStatus, "version">): string {
  const online = hasDesktopBridge ? "官网在线" : "示例官网";
  return version ? `${online} · v${version}` : online;
}

/** Where an item's picture is, or an empty text: the site also names pictures by their path on it. */
export function iconSrc({ iconUrl = "" }: Pick<OfficialMarketItem, "iconUrl">): string {
  const address = iconUrl.trim();
  if (!address || /^(https?:\/\/|data:)/i.test(address)) return address;
  return `${BRAND.siteUrl}${address.startsWith("/") ? "" : "/"}${address}`;
}

/** Why the site's market can't be read, to stand below a title that says so. */
export function marketFailure(error: unknown): string {
  const reason = messageOf(error, "").replace(/^官网技能市场请求失败：?/, "");
  return reason || "可能是网络波动或官网维护，请稍后再试。";
}

/** Opens a page of the official site in the system browser, its first without a path. */
export function useOpenSite(): (path?: string) => Promise<void> {
  const toast = useToast();
  return useCallback(
    (path) =>
      api.official
        .openSite(path)
        .catch(() => toast(`打开官网失败，请手动访问 ${SITE_HOST}`, "error")),
    [toast],
  );
}
