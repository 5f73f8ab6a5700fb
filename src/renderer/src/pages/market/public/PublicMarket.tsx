/*
 * Brings together the search of the external market, its results and the local library. Keyword
 * and order go to the market through the skills store, while the category and the recommended
 * order are applied here to the hits already loaded. The store also holds the results, the error
 * and the slug being installed; the page itself keeps only the typed text, the order and the
 * category. What is shown follows from error, loading and hits together.
 */
import { RefreshCw, RotateCw, Star } from "lucide-react";
import { useState } from "react";
import type { SkillSearchHit } from "../../../../../shared/types/skills.ts";
import { useSkills } from "../../../stores/skills/skills.ts";
import { Button } from "../../../widgets/Button.tsx";
import { CardGrid, SkeletonGrid } from "../../../widgets/CardGrid.tsx";
import { ChipTabs, FilterCount, FilterLine, Filters } from "../../../widgets/Filters.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { SearchField } from "../../../widgets/SearchField.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { UnreachedCard } from "../../../widgets/UnreachedCard.tsx";
import { LocalLibrary } from "./LocalLibrary.tsx";
import { MarketEmpty } from "./MarketEmpty.tsx";
import { MarketHitCard } from "./MarketHitCard.tsx";
import { MARKET_FACETS, type MarketFacet, slugOf, useMarketView } from "./marketView.ts";

const SORT_MODES = [
  { value: "recommend", label: "推荐（创作向优先）" },
  { value: "hot", label: "最多下载" },
  { value: "new", label: "最近更新" },
  { value: "name", label: "名称" },
] as const;

type SortMode = (typeof SORT_MODES)[number]["value"];

/** The market sorts; what is recommended the page itself puts on top. */
function backendSort(mode: SortMode): string {
  // The market is never sent "recommend": it is asked for "hot", and useMarketView then gets the
  // flag to put the recommended hits first.
  return mode === "recommend" ? "hot" : mode;
}

/** The external skill market, and the skills that are here already. */
export function PublicMarket({
  onInstall,
  onOpenOfficial,
}: {
  onInstall: (name: string, slug: string, namespace: string) => void;
  onOpenOfficial: () => void;
}) {
  const { marketHits, marketLoading, marketError, keyword, installing } = useSkills();
  const { searchMarket, loadLocal, openDetail } = useSkills();
  // The text in the field, which may differ from the store's keyword until a search is started.
  // The count line therefore shows the keyword.
  const [typed, setTyped] = useState("");
  const [sortMode, setSortMode] = useState<SortMode>("recommend");
  const [facet, setFacet] = useState<MarketFacet>("全部");
  /** Nothing is known of what the market has. */
  const isUnread = marketError !== "" && marketHits.length === 0;
  // Choosing a category sends no request, it only picks from the loaded hits. That is why each
  // search below asks for "全部".
  const hits = useMarketView(marketHits, facet, sortMode === "recommend");

  // The defaults are the values of the current render, so a retry or refresh repeats the search
  // with the text and order now on screen.
  const search = (wanted = typed, mode = sortMode) =>
    void searchMarket({ keyword: wanted, category: "全部", sort: backendSort(mode) });
  const install = (hit: SkillSearchHit) => onInstall(hit.name, slugOf(hit), hit.namespace);

  // An error without hits shows the unreached card, which stays with a busy state during a retry
  // instead of giving way to the skeleton. An error with, say, 5 earlier hits shows the notice
  // above those 5 cards once loading is over. An empty result without an error gets the empty
  // card. The local library stands below in every case.
  return (
    <>
      <Filters>
        <ChipTabs label="技能分类" chips={MARKET_FACETS} value={facet} onChange={setFacet} />
        <FilterLine
          end={
            <>
              <Select
                aria-label="排序方式"
                options={SORT_MODES}
                value={sortMode}
                onChange={(mode) => {
                  setSortMode(mode);
                  // The new order is passed along because the state just set shows up only in the
                  // next render; the default would still be the old one.
                  search(typed, mode);
                }}
              />
              <IconButton
                icon={<RefreshCw />}
                label="刷新"
                onClick={() => {
                  search();
                  // Refreshing also reads the local skills again, not only the market.
                  void loadLocal();
                }}
              />
            </>
          }
        >
          <SearchField
            label="搜索技能"
            placeholder="搜索技能（短剧 / 分镜 / 写作 / 热点）…"
            value={typed}
            onChange={setTyped}
            onEnter={search}
            onClear={() => {
              setTyped("");
              // The empty text must be given outright, since typed still holds the old words here.
              // An empty string does not set off the default, only undefined does.
              search("");
            }}
          />
        </FilterLine>
        {!isUnread && (
          <FilterCount
            end={
              sortMode === "recommend" && (
                <>
                  <Star aria-hidden />
                  创作者精选优先：短剧 / 漫剧 / 写作 / 小说 / 剧本 / 分镜
                </>
              )
            }
          >
            {keyword && `「${keyword}」· `}
            <b>{hits.length}</b> 个技能{facet !== "全部" && ` · ${facet}`}
          </FilterCount>
        )}
        {marketError && !isUnread && !marketLoading && (
          <Notice
            tone="danger"
            title="第三方技能市场没有回应，下面是上一次的结果"
            action={
              <Button size="sm" icon={<RotateCw />} onClick={() => search()}>
                重试
              </Button>
            }
          >
            {marketError}
          </Notice>
        )}
      </Filters>
      {isUnread && (
        <UnreachedCard
          title="暂时连不上第三方技能市场"
          reason={marketError}
          busy={marketLoading}
          onRetry={() => search()}
        />
      )}
      {marketLoading && !isUnread && <SkeletonGrid />}
      {!marketLoading && !isUnread && hits.length === 0 && (
        <MarketEmpty onOpenOfficial={onOpenOfficial} />
      )}
      {!marketLoading && hits.length > 0 && (
        <CardGrid>
          {hits.map((hit, place) => (
            <MarketHitCard
              key={hit.fullName}
              hit={hit}
              rank={place + 1}
              installing={installing === slugOf(hit)}
              onInstall={() => install(hit)}
              onOpen={() => void openDetail(slugOf(hit), hit.namespace)}
            />
          ))}
        </CardGrid>
      )}
      <LocalLibrary />
    </>
  );
}
