import { isDeepStrictEqual } from "node:util";
import { longSkillNote } from "../../../shared/longSkill.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type {
  OfficialInstallResult,
  OfficialMarketItem,
  OfficialMcpConfig,
  OfficialMcpInstallResult,
} from "../../../shared/types/official.ts";
import { fetchWhole } from "../../base/http.ts";
import { addMcpServer } from "../mcp/registry.ts";
import { InstallRefusal, installPackage, safeSegment } from "../skills/install/installPackage.ts";
import { TOO_SMALL } from "../skills/install/skillPackage.ts";
import { officialMarketDetail } from "./officialMarket.ts";
import { siteUrl } from "./site.ts";

const DOWNLOAD_LIMIT_MS = 120_000;

const refused = (message: string) => ({ ok: false, message });

/** Installs a skill of the site's market. Every failure is an answer. */
export async function officialInstallSkill(id: string): Promise<OfficialInstallResult> {
  const item = await officialMarketDetail(id);
  if (!item) return refused("技能不存在或已下架");
  if (item.type !== "skill") return refused("该条目不是 Skill（MCP 请使用一键安装）");
  try {
    const skill = await installPackage({
      namespace: "inkwren",
      slug: safeSegment(item.slug || item.name || item.id),
      alreadyInstalled: `「${item.name}」已安装`,
      download: () => downloadPackage(item),
    });
    const installed = `已安装 ${skill?.name ?? item.name}（v${item.version}）`;
    return { ok: true, message: installed + longSkillNote(skill) };
  } catch (error) {
    const message = messageOf(error);
    const standsAlone = error instanceof InstallRefusal || message === TOO_SMALL;
    return refused(standsAlone ? message : `安装失败：${message}`);
  }
}

async function downloadPackage({ id, name, downloadUrl }: OfficialMarketItem): Promise<Buffer> {
  const address = downloadUrl || `${siteUrl()}/api/skills/${encodeURIComponent(id)}/download`;
  const { ok, status, body } = await fetchWhole(address, DOWNLOAD_LIMIT_MS);
  if (ok) return body;
  throw new InstallRefusal(
    body.includes("no_package") || (status === 404 && !downloadUrl)
      ? `「${name}」暂未提供可下载的技能包（官网尚未上传）`
      : `下载失败（HTTP ${status}）`,
  );
}

/** Adds a connector of the site's market, as it was shown if it was. Nothing is started: the user tests it. */
export async function officialInstallMcp(
  id: string,
  shown?: OfficialMcpConfig | null,
): Promise<OfficialMcpInstallResult> {
  const item = await officialMarketDetail(id);
  if (!item) return refused("MCP 条目不存在或已下架");
  if (item.type !== "mcp") return refused("该条目不是 MCP 连接器");
  const { name, slug, mcpConfig } = item;
  if (!mcpConfig) return refused("该 MCP 条目缺少配置信息");
  if (shown !== undefined && !isDeepStrictEqual(mcpConfig, shown)) {
    const message = `「${name}」的连接配置刚刚有变动，还没有安装。请看过新的配置，再点一次`;
    return { ...refused(message), changed: { ...item, id } };
  }
  const { transport, command, args = [], url, env } = mcpConfig;
  const server = addMcpServer({
    name,
    transport: transport === "http" || transport === "sse" ? "http" : "stdio",
    command,
    args,
    url,
    headers: env,
    enabled: true,
    source: "market",
    marketSlug: slug,
  }).at(-1);
  const message = `已添加连接器「${name}」，请到 设置 → 连接器（MCP）测试连接`;
  return { ok: true, message, ...(server && { server }) };
}
