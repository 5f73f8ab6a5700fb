/*
 * Shows one connector of the market as a catalog card, with its transport and command told in a
 * line below the usual facts. It decides nothing about installing: the parent says whether the
 * item is installed and what opening it does.
 */
import { Download } from "lucide-react";
import type { OfficialMarketItem } from "../../../../shared/types/official.ts";
import { transportLook } from "../../connectors/presets.ts";
import { iconSrc } from "../../stores/official/site.ts";
import { compactNum } from "../../text/format.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { BadgeRow } from "../../widgets/BadgeRow.tsx";
import { CatalogCard } from "../../widgets/CatalogCard.tsx";
import { InstalledBadge, OfficialBadge } from "../../widgets/MarketBadges.tsx";
import { NameGlyph } from "../../widgets/NameGlyph.tsx";
import styles from "./McpItemCard.module.css";
import { transportSummary } from "./mcpItems.ts";

/**
 * Further tags are left off the card, though a search still finds the item by them.
 */
const TAGS_SHOWN = 2;

export function McpItemCard({
  item,
  installed,
  rank,
  onOpen,
}: {
  item: OfficialMarketItem;
  installed: boolean;
  rank: number;
  onOpen: () => void;
}) {
  // The defaults step in only for undefined. An empty author or category is caught further down by
  // ||, which also replaces an empty string.
  const { name, author, version, category, tags = [], official, featured, installs = 0 } = item;
  const { label, cmd, icon } = transportSummary(item);
  // Renamed with a capital because JSX takes a lower-case tag for an HTML element, not for a
  // component held in a variable.
  const { icon: Icon } = transportLook(icon);
  return (
    <CatalogCard
      glyph={<NameGlyph name={name} src={iconSrc(item)} tone="secondary" />}
      name={name}
      badges={
        <>
          {official && <OfficialBadge />}
          {installed && <InstalledBadge />}
        </>
      }
      byline={`${author || "砚羽官方"} · v${version}`}
      kind={<Badge tone="secondary">MCP</Badge>}
      desc={item.description}
      facts={
        <>
          <span>
            <Download aria-hidden />
            {compactNum(installs)} 安装
          </span>
          <span>v{version}</span>
        </>
      }
      featured={featured}
      rank={rank}
      onOpen={onOpen}
      openLabel={`查看 ${name} 详情`}
    >
      <p className={styles.transport}>
        <Icon aria-hidden />
        {label}
        <code>{cmd}</code>
      </p>
      <BadgeRow>
        <Badge soft>{category || "工具"}</Badge>
        {tags.slice(0, TAGS_SHOWN).map((tag) => (
          <Badge key={tag}>{tag}</Badge>
        ))}
      </BadgeRow>
    </CatalogCard>
  );
}
