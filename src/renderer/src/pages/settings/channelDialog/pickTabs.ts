import type { ChannelCatalogEntry } from "../chat/channelCatalog.ts";

export const PICK_TABS = ["全部", "内置", "插件", "网关", "自定义"] as const;

export interface PickFilter {
  tab: (typeof PICK_TABS)[number];
  query: string;
}

export function filterProviders(
  catalog: readonly ChannelCatalogEntry[],
  { tab, query }: PickFilter,
): ChannelCatalogEntry[] {
  const wanted = query.trim().toLowerCase();
  return catalog.filter(
    ({ id, label, desc, category }) =>
      (tab === "全部" || tab === category) &&
      `${label} ${desc} ${id}`.toLowerCase().includes(wanted),
  );
}
