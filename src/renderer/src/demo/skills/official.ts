/*
 * Answers the official market's calls from a list held in memory, with no request sent for it.
 * Search and detail lookup read the same fixed entries, and no method changes them. Both kinds of
 * install share one answer that turns them down. Only opening the site leads outside, through
 * openTab and the brand's address.
 */
import { BRAND } from "../../../../shared/brand.ts";
import type { BridgeApi } from "../../../../shared/contract.ts";
import type { OfficialMarketItem } from "../../../../shared/types/official.ts";
import { openTab } from "../frame/openTab.ts";
import { now } from "../frame/time.ts";

/**
 * Lower case, because it becomes part of a slug and of an npm package name.
 */
const PRODUCT = BRAND.nameEn.toLowerCase();
/**
 * Spread first into each entry, so a field written in the entry itself would win over the shared
 * one.
 */
const SHARED = { author: `${BRAND.nameZh}官方`, official: true, featured: true };

const ITEMS: OfficialMarketItem[] = [
  {
    ...SHARED,
    id: "sk_opening",
    type: "skill",
    name: "网文黄金三章",
    slug: "golden-three-chapters",
    description: "按平台爆款方法打磨前三章：金手指亮相、爽点节奏与章末钩子，提升追读率。",
    details: "## 能力\n逐章诊断开篇，并给出可以直接替换的改写。",
    category: "写作",
    tags: ["网文", "开篇"],
    version: "2.0.1",
    installs: 5120,
    downloads: 10422,
  },
  {
    ...SHARED,
    id: "sk_storyboard",
    type: "skill",
    name: "短剧分镜导演",
    slug: "drama-storyboard-director",
    description: "输入剧情梗概，输出可以直接开拍的场次表与分镜表。",
    details: "## 能力\n按场拆出景别、运镜、台词与时长。",
    category: "短剧",
    tags: ["分镜", "短剧"],
    version: "1.3.0",
    installs: 4210,
    downloads: 8932,
  },
  {
    ...SHARED,
    id: "mcp_assets",
    type: "mcp",
    name: `${BRAND.nameZh}素材库 MCP`,
    slug: `${PRODUCT}-assets-mcp`,
    description: `连接${BRAND.nameZh}素材库，按关键词检索角色参考图、场景氛围图与道具素材。`,
    details: "安装后，对话与画布都可以直接检索素材。",
    category: "工具",
    tags: ["素材", "MCP"],
    version: "1.0.0",
    installs: 980,
    downloads: 1620,
    mcpConfig: { transport: "stdio", command: "npx", args: ["-y", `@${PRODUCT}/assets-mcp`] },
  },
];

/**
 * Resolves with ok false instead of throwing, so a caller reads the message from an ordinary
 * result.
 */
const refuse = async () => ({
  ok: false,
  message: "浏览器预览模式不支持安装，请在桌面端使用",
});

export const official: BridgeApi["official"] = {
  status: async () => ({
    ok: true,
    version: "2.0.0",
    uptime: 0,
    baseUrl: BRAND.siteUrl,
    checkedAt: now(),
  }),
  // A missing type or an empty q lets everything through, since any text contains "". With q "分镜"
  // only sk_storyboard is left and total is 1; total counts the matches, not the whole list.
  async marketList({ type, q = "" } = {}) {
    const wanted = q.toLowerCase();
    const items = ITEMS.filter((item) => !type || item.type === type).filter((item) =>
      `${item.name}${item.description}`.toLowerCase().includes(wanted),
    );
    return { items, total: items.length, page: 1, pageSize: 24 };
  },
  // find gives undefined for an unknown id; callers get null instead.
  marketDetail: async (id) => ITEMS.find((item) => item.id === id) ?? null,
  installSkill: refuse,
  installMcp: refuse,
  styles: async () => [],
  openSite: async (path = "") => openTab(`${BRAND.siteUrl}${path}`),
};
