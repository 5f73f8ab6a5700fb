import { Download, Star, Users } from "lucide-react";
import type { OfficialMarketItem } from "../../../../../shared/types/official.ts";
import { iconSrc } from "../../../stores/official/site.ts";
import { compactNum } from "../../../text/format.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { BadgeRow } from "../../../widgets/BadgeRow.tsx";
import { CatalogCard } from "../../../widgets/CatalogCard.tsx";
import { OfficialBadge } from "../../../widgets/MarketBadges.tsx";
import { NameGlyph } from "../../../widgets/NameGlyph.tsx";
import { bylineOf, displayTags } from "./itemView.ts";

const TAGS_SHOWN = 2;

export function OfficialGlyph({ item, large }: { item: OfficialMarketItem; large?: boolean }) {
  return (
    <NameGlyph
      name={item.name}
      src={iconSrc(item)}
      tone={item.type === "mcp" ? "secondary" : "primary"}
      size={large ? 44 : 40}
    />
  );
}

/** What the site itself says of an item. */
export function RankBadges({ item }: { item: OfficialMarketItem }) {
  return (
    <>
      {item.official && <OfficialBadge />}
      {item.featured && (
        <Badge soft tone="gold" icon={<Star />}>
          精选
        </Badge>
      )}
    </>
  );
}

export function OfficialCard({
  item,
  rank,
  onOpen,
}: {
  item: OfficialMarketItem;
  rank: number;
  onOpen: () => void;
}) {
  const { name, type, description, category, featured, installs = 0, downloads = 0 } = item;
  return (
    <CatalogCard
      glyph={<OfficialGlyph item={item} />}
      name={name}
      badges={<RankBadges item={item} />}
      byline={bylineOf(item)}
      kind={type === "mcp" && <Badge tone="secondary">MCP</Badge>}
      desc={description}
      facts={
        <>
          <span>
            <Users aria-hidden />
            {compactNum(installs)} 安装
          </span>
          <span>
            <Download aria-hidden />
            {compactNum(downloads)} 下载
          </span>
        </>
      }
      featured={featured}
      rank={rank}
      onOpen={onOpen}
      openLabel={`查看 ${name} 详情`}
    >
      <BadgeRow>
        <Badge soft>{category || "其他"}</Badge>
        {displayTags(item)
          .slice(0, TAGS_SHOWN)
          .map((tag) => (
            <Badge key={tag}>{tag}</Badge>
          ))}
      </BadgeRow>
    </CatalogCard>
  );
}
