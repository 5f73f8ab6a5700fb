/*
 * Lets the user search the market's connectors and shows exactly one of four things below the
 * search: the failure, a skeleton, an empty card or the grid. The store loads and filters; this
 * code only reads its flags and passes clicks on. Searching narrows what is already loaded and
 * sends no request, while refresh and retry both call loadMarket.
 */
import { Package, Plug, RefreshCw, Star } from "lucide-react";
import type { OfficialMarketItem } from "../../../../shared/types/official.ts";
import { go } from "../../shell/router.ts";
import { Button } from "../../widgets/Button.tsx";
import { CardGrid, SkeletonGrid } from "../../widgets/CardGrid.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";
import { FilterCount, FilterLine, Filters } from "../../widgets/Filters.tsx";
import { SearchField } from "../../widgets/SearchField.tsx";
import { UnreachedCard } from "../../widgets/UnreachedCard.tsx";
import { McpItemCard } from "./McpItemCard.tsx";
import { isMcpInstalled } from "./mcpItems.ts";
import type { useMcpStore } from "./useMcpStore.ts";

/** The connectors that the official site offers. */
export function StoreTab({
  store,
  keyword,
  onSearch,
  onOpen,
  onGoMine,
}: {
  /**
   * The page's own store is handed in. Calling the hook here again would give a second, separate
   * state.
   */
  store: ReturnType<typeof useMcpStore>;
  keyword: string;
  onSearch: (keyword: string) => void;
  onOpen: (item: OfficialMarketItem) => void;
  onGoMine: () => void;
}) {
  // An error outlives the start of a retry, so the failure card stays and turns busy where a first
  // load would show the skeleton.
  const { visible, loading, error, servers, loadMarket } = store;
  // Serves both the failure card and the empty card, as adding a connector by hand works without
  // the market.
  const addByHand = (
    <Button variant={error ? "quiet" : "plain"} icon={<Plug />} onClick={onGoMine}>
      去新增连接器
    </Button>
  );
  // The grid hides during a reload but the count stays: with 12 items on view, refresh shows the
  // skeleton next to 12, and "…" appears only when there is nothing to count. A card's rank is its
  // place among the visible items, counted from 0, so it changes with the search.
  return (
    <>
      <Filters>
        <FilterLine
          end={
            <>
              <Button icon={<RefreshCw />} disabled={loading} onClick={() => void loadMarket()}>
                刷新
              </Button>
              <Button icon={<Star />} onClick={go.market}>
                技能市场
              </Button>
            </>
          }
        >
          <SearchField
            label="搜索 MCP 连接器"
            placeholder="搜索 MCP 连接器（名称 / 描述 / 标签）"
            value={keyword}
            onChange={onSearch}
          />
        </FilterLine>
        {!error && (
          <FilterCount>
            <b>{loading && visible.length === 0 ? "…" : visible.length}</b> 个结果
          </FilterCount>
        )}
      </Filters>
      {error && (
        <UnreachedCard
          title="暂时连不上官方市场"
          reason={error}
          busy={loading}
          onRetry={() => void loadMarket()}
        >
          {addByHand}
        </UnreachedCard>
      )}
      {loading && !error && <SkeletonGrid cards={3} />}
      {!loading && !error && visible.length === 0 && (
        <EmptyCard
          icon={<Package aria-hidden />}
          title={keyword ? "没有匹配的 MCP 连接器" : "官方市场暂无 MCP 连接器"}
          desc={
            keyword
              ? "换个关键词试试，或清空搜索查看全部。"
              : "可以先在「我的连接器」手动新增本地 stdio 或远程 http 连接器，也可以用示例预设快速体验。"
          }
          action={addByHand}
        />
      )}
      {!loading && visible.length > 0 && (
        <CardGrid>
          {visible.map((item, place) => (
            <McpItemCard
              key={item.id}
              item={item}
              installed={isMcpInstalled(servers, item)}
              rank={place}
              onOpen={() => onOpen(item)}
            />
          ))}
        </CardGrid>
      )}
    </>
  );
}
