import type { OfficialStatus } from "../../../shared/types/official.ts";
import { asRecord } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { platform } from "../../base/currentPlatform.ts";
import { handle } from "../../base/handlers.ts";
import { officialInstallMcp, officialInstallSkill } from "./officialInstall.ts";
import { officialMarketDetail, officialMarketList, officialStyles } from "./officialMarket.ts";
import { askSite, siteUrl } from "./site.ts";

export function registerOfficialIpc(): void {
  handle("official", {
    status: officialStatus,
    marketList: officialMarketList,
    marketDetail: officialMarketDetail,
    installSkill: officialInstallSkill,
    installMcp: officialInstallMcp,
    styles: (request) => officialStyles(request?.kind === "prompt" ? "prompt" : "bible"),
    openSite: openOfficialSite,
  });
}

/** A site that tells nothing of its health is up. */
export async function officialStatus(): Promise<OfficialStatus> {
  const checked = { baseUrl: siteUrl(), checkedAt: new Date().toISOString() };
  const answer = await askSite("/api/health");
  if (!answer.ok) return { ok: false, version: "", ...checked, error: answer.error };
  const { ok, version, uptime } = asRecord(answer.data);
  return {
    ok: ok !== false,
    version: asText(version),
    ...(typeof uptime === "number" && { uptime }),
    ...checked,
  };
}

async function openOfficialSite(path?: string): Promise<void> {
  const page = asText(path);
  const separator = page && !page.startsWith("/") ? "/" : "";
  await platform().openExternal(`${siteUrl()}${separator}${page}`);
}
