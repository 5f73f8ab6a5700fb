/*
 * Sample entries for two mock markets: the official site's items, built by a helper that supplies
 * defaults, and the public market's skills, written out with uneven fields. The mock servers
 * search and page through these lists in the order given here and build downloadable packages from
 * the entries, so names, descriptions and order all show in their answers.
 */
import type { OfficialMarketItem } from "../../shared/types/official.ts";

/** One entry of the public market as the market sends it. */
export interface MockMarketSkill {
  slug: string;
  name: string;
  /**
   * Unknown because the samples differ: one has an object with a handle, one a plain string, one
   * nothing.
   */
  namespace?: unknown;
  ownerName?: string;
  description?: string;
  /**
   * Goes before description when a package is built.
   */
  description_zh?: string;
  version?: string;
  category?: string;
  tags?: string[];
  downloads?: number;
  stars?: number;
  updatedAt?: string;
  /**
   * Sent with the entry only; a package's SKILL.md is composed from the name and the descriptions
   * instead.
   */
  readme?: string;
}

/**
 * The overrides are spread last, so they win over every default, the type included. An entry that
 * names no type is a skill, and the mock site makes a package for it.
 */
const item = (
  slug: string,
  name: string,
  category: string,
  description: string,
  more: Partial<OfficialMarketItem> = {},
): OfficialMarketItem => ({
  id: `item-${slug}`,
  type: "skill",
  slug,
  name,
  description,
  author: "",
  version: "1.0.0",
  category,
  tags: [],
  official: true,
  featured: false,
  installs: 860,
  downloads: 2140,
  publishedAt: "2026-11-08T08:00:00.000Z",
  ...more,
});

const HOOKS = "为每一集的结尾写三种钩子，按情绪强弱排好，并标出下一集该在哪一场兑现。";
const SHELF = "让助手读取你选定的文件夹：写作时直接引用设定、年表与采访笔记，不必来回粘贴。";
const LEDGER = "通读全书，记下每一处伏笔埋在哪一章、是否已经收回，提醒你久未照应的线索。";

/**
 * Fourteen items, two of them of type mcp and so without a package. Three are featured, and one is
 * neither official nor without an author, so that both cases occur.
 */
export const MOCK_SITE_ITEMS: OfficialMarketItem[] = [
  item("cliff-hooks", "悬念钩子", "短剧", HOOKS, {
    featured: true,
    version: "2.1.0",
    tags: ["短剧", "节奏", "结尾"],
    installs: 3200,
  }),
  item("bookshelf", "素材书架", "工具", SHELF, {
    type: "mcp",
    featured: true,
    tags: ["文件", "资料"],
    details: "## 它能做什么\n\n- 按文件名或内容查找素材\n- 引用时附上出处，方便回查",
    mcpConfig: {
      transport: "stdio",
      command: "npx",
      args: ["-y", "@modelcontextprotocol/server-filesystem", "."],
      env: { BOOKSHELF_READONLY: "1" },
      usage: "把最后一个参数换成你的素材文件夹。",
    },
  }),
  item("ledger", "伏笔账本", "小说", LEDGER, { featured: true, tags: ["小说", "长篇", "连贯性"] }),
  item("spoken", "口语台词", "剧本", "把书面腔的对白改成说得出口的话，保留每个人物的口头禅。", {
    official: false,
    author: "青灯社",
  }),
  item(
    "shot-sizes",
    "景别顾问",
    "分镜",
    "按情绪起伏安排远近与运镜，避免连续三个镜头用同一种景别。",
  ),
  item("panels", "条漫分格", "漫剧", "把一场戏拆成适合竖向滚动的格子，留出翻动时的停顿与空白。"),
  item("three-drafts", "三遍改稿", "写作", "第一遍理结构，第二遍理句子，第三遍读出声。"),
  item("dynasties", "朝代考据", "小说", "核对官职、器物、饮食与称谓，指出不合年代的用词。"),
  item("clippings", "网页摘录", "工具", "抓取网页正文并整理成带出处的笔记，供考据与选题时查用。", {
    type: "mcp",
    mcpConfig: { transport: "http", url: "http://127.0.0.1:1/mcp" },
  }),
  item("portraits", "人物小传", "写作", "从大纲里提取人物，补全来历、欲望与软肋。"),
  item("twists", "反转检查", "短剧", "逐集检查反转是否有铺垫，标出观众会提前猜到的地方。"),
  item("scene-list", "场次清单", "剧本", "把剧本整理成按场景归并的拍摄清单。"),
  item("ballads", "唱词押韵", "其他", "为戏里的唱段找韵脚，给出平仄相合的替换字。"),
  item("letters", "书信体", "小说", "让两个人物用书信推进情节，各有各的口气。"),
];

/**
 * From sparse to full on purpose of coverage: the last entry has no description at all, which
 * leaves that line of its package empty.
 */
export const MOCK_MARKET_SKILLS: MockMarketSkill[] = [
  {
    slug: "web-notes",
    name: "Web notes",
    ownerName: "harbor",
    description: "Collects pages into notes.",
    version: "0.3.0",
  },
  {
    slug: "short-drama-beats",
    name: "短剧节拍",
    namespace: { handle: "@lantern", displayName: "青灯社" },
    description: "Beats for vertical short drama.",
    description_zh: "把一集短剧拆成六个节拍，每拍一句话，方便写剧本与分镜。",
    version: "1.2.0",
    category: "写作",
    tags: ["写作", "短剧"],
    downloads: 15_300,
    stars: 420,
    updatedAt: "2026-12-20T08:00:00.000Z",
    readme: "# 短剧节拍\n\n1. 开场即冲突\n2. 结尾留钩子",
  },
  { slug: "poster", name: "海报文案", namespace: "@half-page", version: "2.0.0" },
];
