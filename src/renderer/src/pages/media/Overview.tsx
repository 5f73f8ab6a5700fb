/*
 * Sums up the radar and the drafts in four totals. Both stores are read directly, so the numbers
 * follow a refresh or an edit without any props.
 */
import { CircleCheck, FilePen, Flame, Megaphone } from "lucide-react";
import { type Total, Totals } from "../../widgets/Totals.tsx";
import { summarizeDrafts } from "./drafts/draftList.ts";
import { PLATFORM_IDS } from "./drafts/platforms.ts";
import { useDrafts } from "./drafts/useDrafts.ts";
import { useRadar } from "./radar/useRadar.ts";

export function Overview() {
  const { feed, topics, feedLoading } = useRadar();
  const { pending, published } = summarizeDrafts(useDrafts((store) => store.drafts));
  // Without a feed this would read "undefined 个数据源", but the total below uses it only when there
  // is a feed.
  const source = feed?.mode === "demo" ? "内置示例热榜" : `${feed?.sources.length} 个数据源`;
  // The first value is "…" only while nothing is there yet; a reload keeps the old count on view.
  const totals: Total[] = [
    {
      label: "今日热点",
      value: feedLoading && topics.length === 0 ? "…" : topics.length,
      of: feed ? source : "等待数据源",
      icon: Flame,
      tone: "accent",
    },
    { label: "待发布草稿", value: pending, of: "草稿 + 待发布", icon: FilePen, tone: "primary" },
    {
      label: "已发布",
      value: published,
      of: "需在平台页确认",
      icon: CircleCheck,
      tone: "success",
    },
    {
      label: "平台数",
      value: PLATFORM_IDS.length,
      of: "小红书 / 头条 / 公众号 / 抖音",
      icon: Megaphone,
      tone: "info",
    },
  ];
  return <Totals label="自媒体概览" totals={totals} />;
}
