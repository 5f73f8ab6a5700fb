import { isRecord } from "../../../shared/isRecord.ts";
import type {
  OfficialMarketItem,
  OfficialMarketList,
  OfficialMarketQuery,
  OfficialStyleItem,
  OfficialStyleKind,
} from "../../../shared/types/official.ts";
import { asRecord, recordsIn } from "../../base/asRecord.ts";
import { toOfficialItem } from "./officialItems.ts";
import { askSite } from "./site.ts";

export async function officialMarketList(
  query: OfficialMarketQuery = {},
): Promise<OfficialMarketList> {
  const { type, sort = "featured", page = 1, pageSize = 24 } = query;
  const q = query.q?.trim();
  const category = query.category === "全部" ? "" : query.category?.trim();
  const search = new URLSearchParams({
    ...(type && { type }),
    ...(q && { q }),
    ...(category && { category }),
    sort,
    page: String(page),
    pageSize: String(pageSize),
  });
  const answer = await askSite(`/api/skills?${search}`);
  if (!answer.ok) throw new Error(`官网技能市场请求失败：${answer.error}`);
  if (answer.data === null) throw new Error("官网技能市场请求失败");
  const data = asRecord(answer.data);
  const number = (value: unknown, standard: number) =>
    typeof value === "number" ? value : standard;
  return {
    items: recordsIn(data.items).map(toOfficialItem),
    total: number(data.total, 0),
    page: number(data.page, page),
    pageSize: number(data.pageSize, pageSize),
  };
}

/** Null when the site can't tell. */
export async function officialMarketDetail(id: string): Promise<OfficialMarketItem | null> {
  const answer = await askSite(`/api/skills/${encodeURIComponent(id)}`);
  const item = answer.ok && isRecord(answer.data) ? answer.data.item : null;
  if (!isRecord(item)) return null;
  const entry = toOfficialItem(item);
  return { ...entry, id: entry.id || id };
}

/** The site's styles as they are, whatever feed the settings name. */
export async function officialStyles(kind: OfficialStyleKind): Promise<OfficialStyleItem[]> {
  const answer = await askSite(`/api/styles?kind=${kind}`);
  if (!answer.ok) throw new Error(`风格同步失败：${answer.error}`);
  return recordsIn(asRecord(answer.data).items);
}
