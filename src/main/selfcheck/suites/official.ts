import { messageOf } from "../../../shared/messageOf.ts";
import type { OfficialMarketItem } from "../../../shared/types/official.ts";
import { listMcpServers, removeMcpServer } from "../../services/mcp/registry.ts";
import {
  officialInstallMcp,
  officialInstallSkill,
} from "../../services/official/officialInstall.ts";
import { officialStatus } from "../../services/official/officialIpc.ts";
import {
  officialMarketDetail,
  officialMarketList,
  officialStyles,
} from "../../services/official/officialMarket.ts";
import { siteUrl } from "../../services/official/site.ts";
import { setSettings } from "../../services/settings/settings.ts";
import { checkUpdate } from "../../services/updates/updates.ts";
import { check, checkStep } from "../check.ts";
import { keepingSettings } from "../keepingSettings.ts";
import { withTemporarySkills } from "../temporarySkills.ts";

const MESSAGE_LENGTH = 60;
/** A skill that the site lists without a package is no fault of the program. */
const SOUND_REFUSALS = /暂未提供|已安装/;

/** The official site: its market, its styles, its packages and its version feed. */
export async function officialSmoke(): Promise<void> {
  const { ok, version, baseUrl, error } = await officialStatus();
  check("official.status", ok && version !== "", error ?? `官网 v${version}（${baseUrl}）`);
  const { items, failure } = await readMarket();
  const skill = items.find(({ type }) => type === "skill");
  await detailCheck(skill, failure);
  await checkStep("official.styles", async () => {
    const bible = await officialStyles("bible");
    const prompt = await officialStyles("prompt");
    const counts = `风格圣经 ${bible.length} 个 / 提示词风格 ${prompt.length} 个`;
    return [bible.length > 0, `${counts}（${bible[0]?.name ?? "—"}）`];
  });
  await withTemporarySkills("iw-official-skills-", async () => {
    await skillCheck(skill, failure);
    await connectorCheck(
      items.find(({ type }) => type === "mcp"),
      failure,
    );
  });
  await keepingSettings(["updateFeedUrl"], updateCheck);
}

/** Without a list, `failure` tells why: what needs an entry of it fails for the same reason. */
async function readMarket(): Promise<{ items: OfficialMarketItem[]; failure?: string }> {
  try {
    const { items, total } = await officialMarketList({ page: 1, pageSize: 10 });
    const names = items.slice(0, 3).map(({ name }) => name);
    check("official.market-list", items.length >= 3, `条目 ${total} 个（${names.join("、")}…）`);
    return { items };
  } catch (error) {
    const failure = messageOf(error);
    check("official.market-list", false, failure);
    return { items: [], failure };
  }
}

async function detailCheck(skill?: OfficialMarketItem, failure = "无 skill 条目"): Promise<void> {
  const detail = skill && (await officialMarketDetail(skill.id));
  const isRight = detail != null && detail.name === skill?.name;
  check("official.market-detail", isRight, skill ? detail?.name : failure);
}

async function skillCheck(skill?: OfficialMarketItem, failure?: string): Promise<void> {
  if (skill) {
    const { ok, message } = await officialInstallSkill(skill.id);
    const isSound = ok || SOUND_REFUSALS.test(message);
    check("official.install-skill", isSound, message.slice(0, MESSAGE_LENGTH));
  } else if (failure) {
    check("official.install-skill", false, failure);
  }
}

async function connectorCheck(connector?: OfficialMarketItem, failure?: string): Promise<void> {
  if (!connector) {
    check("official.install-mcp", !failure, failure ?? "无 MCP 条目（跳过）");
    return;
  }
  const { ok, message, server } = await officialInstallMcp(connector.id, connector.mcpConfig);
  const isListed = listMcpServers().some(({ marketSlug }) => marketSlug === connector.slug);
  check("official.install-mcp", ok && isListed, message.slice(0, MESSAGE_LENGTH));
  if (server) removeMcpServer(server.id);
}

async function updateCheck(): Promise<void> {
  const ownFeed = `${siteUrl()}/api/updates/latest.json`;
  setSettings({ updateFeedUrl: ownFeed });
  const { available, currentVersion, latestVersion, feedUrl, error } = await checkUpdate();
  check(
    "official.update-feed",
    feedUrl === ownFeed && !error,
    error ?? `当前 ${currentVersion} → 最新 ${latestVersion}（available=${available}）`,
  );
}
