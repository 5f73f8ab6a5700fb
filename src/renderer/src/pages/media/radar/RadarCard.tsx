import { RefreshCw, Settings } from "lucide-react";
import { useMemo } from "react";
import { goSettingsSection } from "../../../shell/settingsFocus.ts";
import { useSettings } from "../../../stores/settings/settings.ts";
import { localClock } from "../../../text/format.ts";
import { Button } from "../../../widgets/Button.tsx";
import { ChipTabs, FilterCount, FilterLine, Filters } from "../../../widgets/Filters.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { SearchField } from "../../../widgets/SearchField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import styles from "./RadarCard.module.css";
import { TopicList } from "./TopicList.tsx";
import {
  ALL_SOURCE,
  deriveSourceTabs,
  filterHotTopics,
  type HotTopicFilter,
  hotFeedNotice,
  relevanceFloor,
} from "./topics.ts";
import { changeFilter, loadFeed, resetHotFilters, useRadar } from "./useRadar.ts";

export function RadarCard() {
  const { feed, topics, feedLoading, feedError, filter } = useRadar();
  const tabs = useMemo(
    () => new Map(deriveSourceTabs(topics).map((tab) => [tab.id, tab])),
    [topics],
  );
  const shown = useMemo(() => filterHotTopics(topics, filter), [topics, filter]);
  const hasOwnFeeds = useSettings(({ settings }) => Boolean(settings?.hotTopicSources?.length));
  const notice = feed && hotFeedNotice(feed, hasOwnFeeds);

  return (
    <TitledCard
      title="热点雷达"
      desc={
        feed
          ? `更新于 ${localClock(feed.fetchedAt, "minutes") || "—"} · ${feed.mode === "demo" ? "示例数据" : `${feed.sources.length} 个数据源`}`
          : feedError
            ? "尚未更新"
            : "正在拉取热点…"
      }
      action={
        <Button
          size="sm"
          icon={<RefreshCw />}
          busy={feedLoading}
          busyText="刷新中"
          onClick={() => void loadFeed(true)}
        >
          刷新
        </Button>
      }
    >
      <div className={styles.body}>
        {notice && (
          <Notice
            tone={feed.sources.some(({ error }) => error) ? "warning" : "neutral"}
            action={
              feed.mode === "demo" && (
                <Button
                  size="sm"
                  icon={<Settings />}
                  onClick={() => goSettingsSection("extensions")}
                >
                  去设置
                </Button>
              )
            }
          >
            {notice}
          </Notice>
        )}
        {feedError && (
          <Notice
            tone="danger"
            action={
              <Button size="sm" onClick={() => void loadFeed(true)}>
                重试
              </Button>
            }
          >
            {feedError}
          </Notice>
        )}
        <div className={styles.topics}>
          <Filters>
            <FilterLine>
              <SearchField
                label="搜索热点标题"
                placeholder="搜索热点标题…"
                value={filter.query}
                onChange={(query) => changeFilter({ query })}
                onClear={() => changeFilter({ query: "" })}
              />
            </FilterLine>
            <div className={styles.sources}>
              <ChipTabs
                label="热点来源"
                chips={[...tabs.keys()]}
                textOf={(id) => tabs.get(id)?.label ?? id}
                countOf={(id) => tabs.get(id)?.count ?? 0}
                value={filter.source}
                onChange={(source) => changeFilter({ source })}
              />
            </div>
            <FilterCount
              end={
                isFiltered(filter) && (
                  <Button size="sm" variant="quiet" onClick={resetHotFilters}>
                    清除筛选
                  </Button>
                )
              }
            >
              {feedLoading && topics.length === 0
                ? "正在获取热点…"
                : `显示 ${shown.length} / ${topics.length} 条`}
              {` · ${filterHint(filter)}`}
            </FilterCount>
          </Filters>
          <div className={styles.list}>
            <TopicList shown={shown} />
          </div>
        </div>
      </div>
    </TitledCard>
  );
}

function isFiltered(filter: HotTopicFilter): boolean {
  const { query, tag, source, sortByRelevance } = filter;
  const isNarrowed = query !== "" || tag !== null || source !== ALL_SOURCE;
  return isNarrowed || sortByRelevance || relevanceFloor(filter) > 0;
}

function filterHint(filter: HotTopicFilter): string {
  const floor = relevanceFloor(filter);
  const { tag, sortByRelevance } = filter;
  const narrowed = floor > 0 ? `相关度 ≥${floor}` : tag ? `标签 #${tag}` : "按来源与标题筛选";
  return sortByRelevance ? `${narrowed} · 已按相关度排序` : narrowed;
}
