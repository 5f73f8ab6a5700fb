/*
 * Shows the catalog widgets together on one page: filters, a grid of cards, loading placeholders
 * and a drawer. Three pieces of local state drive it. The search text narrows the cards and their
 * count, and a click on a card stores its name, which opens the drawer until closing sets it back
 * to null. All texts and figures are fixed, so the page needs no store or bridge.
 */
import { Download, Globe, Sparkles, Star, Users } from "lucide-react";
import { useState } from "react";
import { Badge } from "../widgets/Badge.tsx";
import { BadgeRow, FactRow } from "../widgets/BadgeRow.tsx";
import { Button } from "../widgets/Button.tsx";
import { CardGrid, SkeletonGrid } from "../widgets/CardGrid.tsx";
import { CatalogCard } from "../widgets/CatalogCard.tsx";
import { DetailDrawer } from "../widgets/DetailDrawer.tsx";
import { DetailPart, JsonBlock, Well } from "../widgets/DetailPart.tsx";
import { ChipTabs, FilterCount, FilterLine, Filters } from "../widgets/Filters.tsx";
import { NameGlyph } from "../widgets/NameGlyph.tsx";
import { Outcome } from "../widgets/Outcome.tsx";
import { SearchField } from "../widgets/SearchField.tsx";

/**
 * as const keeps the exact strings, from which the type of the chosen chip is derived; a new chip
 * added here extends that type too.
 */
const CHIPS = ["全部", "短剧", "写作"] as const;
const NAMES = ["悬念钩子", "伏笔账本", "口语台词"];

/** A list to choose from, with its filters and the drawer that tells all about one entry. */
export function Catalog() {
  const [chip, setChip] = useState<(typeof CHIPS)[number]>("全部");
  const [search, setSearch] = useState("");
  // The name says both whether the drawer is open and what it shows. It does not depend on the
  // search, so an open drawer stays when its card is filtered out.
  const [opened, setOpened] = useState<string | null>(null);
  // An empty search keeps all three names; "钩" leaves only 悬念钩子, and the count shows 1. The chosen
  // chip has no part in this.
  const shown = NAMES.filter((name) => name.includes(search));
  // Used by each card and again in the drawer, so the same figures appear in both places.
  const facts = (
    <>
      <span>
        <Users aria-hidden />
        3.2k 安装
      </span>
      <span>
        <Download aria-hidden />
        8.6k 下载
      </span>
    </>
  );
  // rank is the place in the filtered list, so the featured look goes to whichever card comes
  // first after a search. The name serves as key, which requires the entries in NAMES to differ.
  // The placeholders stay beside the real cards, and the drawer lists all three outcomes at once,
  // so that each look can be seen without bringing it about.
  return (
    <>
      <Filters>
        <ChipTabs label="分类" chips={CHIPS} value={chip} onChange={setChip} />
        <FilterLine end={<Button>刷新</Button>}>
          <SearchField
            label="搜索"
            placeholder="搜索…"
            value={search}
            onChange={setSearch}
            onClear={() => setSearch("")}
          />
        </FilterLine>
        <FilterCount end={<Globe aria-hidden />}>
          共 <b>{shown.length}</b> 个条目
        </FilterCount>
      </Filters>
      <CardGrid>
        {shown.map((name, rank) => (
          <CatalogCard
            key={name}
            glyph={<NameGlyph name={name} />}
            name={name}
            badges={
              <Badge soft tone="gold" icon={<Star />}>
                精选
              </Badge>
            }
            byline="砚羽官方 · v2.1.0"
            desc="为每一集的结尾写三种钩子，按情绪强弱排好。"
            facts={facts}
            featured={rank === 0}
            rank={rank}
            onOpen={() => setOpened(name)}
            openLabel={`查看 ${name} 详情`}
          >
            <BadgeRow>
              <Badge soft>短剧</Badge>
              <Badge>节奏</Badge>
            </BadgeRow>
          </CatalogCard>
        ))}
      </CardGrid>
      <SkeletonGrid cards={3} />
      {opened && (
        <DetailDrawer
          label={`详情 · ${opened}`}
          glyph={<NameGlyph name={opened} size={44} />}
          name={opened}
          byline="砚羽官方 · v2.1.0"
          footer={
            <>
              <p>安装到本机技能目录。</p>
              <Button variant="primary">安装</Button>
            </>
          }
          onClose={() => setOpened(null)}
        >
          <FactRow>{facts}</FactRow>
          <DetailPart icon={<Sparkles aria-hidden />} title="配置">
            <Well>
              <JsonBlock label="配置" text={'{ "transport": "stdio" }'} />
            </Well>
          </DetailPart>
          <Outcome kind="success">已安装</Outcome>
          <Outcome kind="warning">暂未提供安装包</Outcome>
          <Outcome kind="error">安装失败</Outcome>
        </DetailDrawer>
      )}
    </>
  );
}
