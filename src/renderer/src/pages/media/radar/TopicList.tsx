import { ListFilter, Radar } from "lucide-react";
import { useState } from "react";
import { goSettingsSection } from "../../../shell/settingsFocus.ts";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyState } from "../../../widgets/EmptyState.tsx";
import { SkeletonList } from "../../../widgets/Skeleton.tsx";
import { HotRow } from "./HotRow.tsx";
import styles from "./TopicList.module.css";
import type { RadarTopic } from "./topics.ts";
import { resetHotFilters, useRadar } from "./useRadar.ts";

/** Feeds may bring thousands of topics: more of them are drawn as the creator scrolls. */
const DRAWN_AT_ONCE = 60;
const NEAR_END = 400;

export function TopicList({ shown }: { shown: readonly RadarTopic[] }) {
  const { topics, feedLoading, selectedId } = useRadar();
  const [drawn, setDrawn] = useState(DRAWN_AT_ONCE);

  if (feedLoading && topics.length === 0) {
    return (
      <div role="status" aria-label="正在加载热点">
        <SkeletonList />
      </div>
    );
  }
  if (topics.length === 0) {
    return (
      <EmptyState
        icon={<Radar size={24} />}
        title="还没有热点数据"
        desc="配置热点 JSON feed 后会自动展示真实榜单；当前可在设置里填写数据源。"
        action={<Button onClick={() => goSettingsSection("extensions")}>去设置数据源</Button>}
      />
    );
  }
  if (shown.length === 0) {
    return (
      <EmptyState
        icon={<ListFilter size={24} />}
        title="没有符合筛选条件的热点"
        desc="试试切换来源、清空搜索，或关闭「相关度 ≥60 / 只看高相关」筛选。"
        action={<Button onClick={resetHotFilters}>重置筛选</Button>}
      />
    );
  }
  return (
    <div
      className={styles.topics}
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        if (scrollHeight - scrollTop - clientHeight < NEAR_END && drawn < shown.length) {
          setDrawn(drawn + DRAWN_AT_ONCE);
        }
      }}
    >
      {shown.slice(0, drawn).map((topic, place) => (
        <HotRow key={topic.id} topic={topic} rank={place + 1} active={topic.id === selectedId} />
      ))}
    </div>
  );
}
