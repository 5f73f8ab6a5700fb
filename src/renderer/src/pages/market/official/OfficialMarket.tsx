import { Globe } from "lucide-react";
import { useEffect, useState } from "react";
import { SITE_DATA, SITE_HOST, useOpenSite } from "../../../stores/official/site.ts";
import { useOfficialStatus } from "../../../stores/official/useOfficialStatus.ts";
import { Button } from "../../../widgets/Button.tsx";
import { CardGrid, SkeletonGrid } from "../../../widgets/CardGrid.tsx";
import { ChipTabs, FilterCount, FilterLine, Filters } from "../../../widgets/Filters.tsx";
import { ResultLine } from "../../../widgets/ResultLine.tsx";
import { SearchField } from "../../../widgets/SearchField.tsx";
import { SegmentedControl } from "../../../widgets/SegmentedControl.tsx";
import { Select } from "../../../widgets/Select.tsx";
import {
  areActive,
  NO_FILTERS,
  narrowedTo,
  OFFICIAL_CATEGORIES,
  type OfficialFilters,
  SORT_OPTIONS,
  TYPE_OPTIONS,
} from "./filters.ts";
import { McpEntryCard } from "./McpEntryCard.tsx";
import { OfficialCard } from "./OfficialCard.tsx";
import { OfficialDetailDrawer } from "./OfficialDetailDrawer.tsx";
import styles from "./OfficialMarket.module.css";
import { SkillLibraryPanel } from "./SkillLibraryPanel.tsx";
import { StatusLine } from "./StatusLine.tsx";
import { useOfficialDetail } from "./useOfficialDetail.ts";
import { useOfficialList } from "./useOfficialList.ts";

const SEARCH_PAUSE_MS = 300;

export function OfficialMarket({ onOpenThirdParty }: { onOpenThirdParty: () => void }) {
  const openSite = useOpenSite();
  const [filters, setFilters] = useState(NO_FILTERS);
  /** The search as typed. */
  const [typed, setTyped] = useState("");
  const change = (part: Partial<OfficialFilters>) => setFilters((now) => ({ ...now, ...part }));
  const { status, loading: checking, refresh: refreshStatus } = useOfficialStatus();
  const list = useOfficialList(filters);
  const { items, total, load } = list;
  const drawer = useOfficialDetail();

  useEffect(() => {
    const timer = setTimeout(() => {
      setFilters((now) => (now.q === typed.trim() ? now : { ...now, q: typed.trim() }));
    }, SEARCH_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [typed]);

  function reset() {
    setTyped("");
    setFilters(NO_FILTERS);
  }

  function refresh() {
    void refreshStatus();
    void load();
  }

  const openSkills = () => void openSite("/skills");
  /** Then the card in the list's place says so, and nothing else does. */
  const isUnread = items.length === 0 && list.error !== "";
  return (
    <>
      <Filters>
        {!isUnread && (
          <StatusLine
            status={status}
            checking={checking}
            onRefresh={refresh}
            onOpenSite={openSkills}
          />
        )}
        <ChipTabs
          label="官网技能分类"
          chips={OFFICIAL_CATEGORIES}
          value={filters.category}
          onChange={(category) => change({ category })}
        />
        <FilterLine
          end={
            <>
              <SegmentedControl
                label="条目类型"
                segments={TYPE_OPTIONS}
                value={filters.type}
                onChange={(type) => change({ type })}
              />
              <Select
                aria-label="官网市场排序"
                options={SORT_OPTIONS}
                value={filters.sort}
                onChange={(sort) => change({ sort })}
              />
            </>
          }
        >
          <SearchField
            label="搜索官网技能"
            placeholder="搜索官网技能 / MCP（短剧、分镜、写作…）"
            value={typed}
            onChange={setTyped}
            onEnter={() => change({ q: typed.trim() })}
            onClear={() => {
              setTyped("");
              change({ q: "" });
            }}
          />
        </FilterLine>
        {!isUnread && (
          <FilterCount
            end={
              <>
                <Globe aria-hidden />
                {SITE_HOST} · {SITE_DATA}
              </>
            }
          >
            {filters.q && `「${filters.q}」· `}共 <b>{list.loading && total === 0 ? "…" : total}</b>{" "}
            个条目{narrowedTo(filters)}
          </FilterCount>
        )}
      </Filters>
      {list.loading && !isUnread && <SkeletonGrid />}
      {(isUnread || (!list.loading && items.length === 0)) && (
        <SkillLibraryPanel
          failure={list.error}
          busy={list.loading}
          isNarrowed={areActive(filters)}
          onRetry={refresh}
          onReset={reset}
          onOpenSite={openSkills}
          onOpenThirdParty={onOpenThirdParty}
        />
      )}
      {!list.loading && items.length > 0 && (
        <>
          <CardGrid>
            {items.map((item, place) => (
              <OfficialCard
                // biome-ignore lint/suspicious/noArrayIndexKey: two pages may hold the same item
                key={`${place} ${item.id}`}
                item={item}
                rank={place}
                onOpen={() => void drawer.open(item)}
              />
            ))}
          </CardGrid>
          <div className={styles.more}>
            {items.length < total ? (
              <Button
                busy={list.loadingMore}
                busyText="加载中…"
                onClick={() => void load(list.page + 1, true)}
              >
                加载更多（剩余 {total - items.length} 个）
              </Button>
            ) : (
              <p>已显示全部 {total} 个条目</p>
            )}
            {list.error && <ResultLine ok={false}>{list.error}</ResultLine>}
            {areActive(filters) && (
              <Button variant="quiet" onClick={reset}>
                清空筛选
              </Button>
            )}
          </div>
        </>
      )}
      <McpEntryCard />
      {(drawer.detail || drawer.loading) && (
        <OfficialDetailDrawer
          item={drawer.detail}
          installing={drawer.installing}
          result={drawer.result}
          onClose={drawer.close}
          onInstall={() => void drawer.install()}
          onOpenSite={(path) => void openSite(path)}
        />
      )}
    </>
  );
}
