import type { ModelCatalog, ModelInfo } from "../../../shared/types/catalog.ts";
import type { ProjectBrief } from "../../../shared/types/project.ts";

const syncedAt = "2026-01-05T08:30:00.000Z";

function model(
  name: string,
  capability: ModelInfo["capability"],
  priceUnit: ModelInfo["priceUnit"],
  priceCny: number | null,
): ModelInfo {
  return { name, capability, priceUnit, priceCny, group: "", priceSource: "gateway", syncedAt };
}

export const CATALOG: ModelCatalog = {
  models: [
    model("lantern-large-longcontext-2026", "text", "token", 12.5),
    model("lantern-mini", "text", "token", 0.5),
    model("lantern-open", "text", "unknown", null),
    model("reel-1", "video", "call", 2),
    model("brush-3", "image", "call", 0),
  ],
  sources: [],
  groupRatio: 1,
  usdExchangeRate: 7.3,
  syncedAt,
  complete: true,
};

export const BRIEFS: ProjectBrief[] = [
  {
    id: "1",
    kind: "novel",
    title: "长夜灯塔",
    premise:
      "守灯人之子在父亲失踪的第七年，从一本沉船名册里读到父亲的名字；名册上的死者开始一个个回到岸上，而灯塔的灯从未灭过，也从未有人见过点灯的人。",
    chapterCount: 24,
    wordCount: 48000,
    openEntryCount: 0,
    updatedAt: syncedAt,
    createdAt: syncedAt,
  },
  {
    id: "2",
    kind: "short_drama",
    title: "她从雨里来，带着一封写给十年前的自己的信和半张旧船票",
    premise: "",
    chapterCount: 6,
    wordCount: 0,
    openEntryCount: 0,
    updatedAt: syncedAt,
    createdAt: syncedAt,
  },
  {
    id: "3",
    kind: "comic_drama",
    title: "纸上剑冢",
    premise: "画师笔下的剑客夜里会活过来。",
    chapterCount: 12,
    wordCount: 48000,
    openEntryCount: 0,
    updatedAt: syncedAt,
    createdAt: syncedAt,
  },
];
