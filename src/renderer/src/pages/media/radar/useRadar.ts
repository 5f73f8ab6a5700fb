import { create } from "zustand";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { HotTopicFeed } from "../../../../../shared/types/hotnews.ts";
import { api } from "../../../api/bridge.ts";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { type HotTopicFilter, mergeTopicInsights, NO_FILTER, type RadarTopic } from "./topics.ts";

interface Radar {
  /** As it was last received. */
  feed: HotTopicFeed | null;
  /** The feed's topics with what an analysis added to them. */
  topics: RadarTopic[];
  feedLoading: boolean;
  feedError: string | null;
  filter: HotTopicFilter;
  /** What the creator writes about: it raises the relevance of such topics. */
  focus: string;
  analyzing: boolean;
  /** The whole list was analysed since it was loaded. */
  analyzed: boolean;
  analysisError: string | null;
  /** The topic in the drawer. */
  selectedId: string | null;
}

const AT_FIRST: Radar = {
  feed: null,
  topics: [],
  feedLoading: true,
  feedError: null,
  filter: NO_FILTER,
  focus: "",
  analyzing: false,
  analyzed: false,
  analysisError: null,
  selectedId: null,
};

/** As long as the page is shown; what the creator writes about stays. */
export const useRadar = create<Radar>(() => AT_FIRST);

export const typedFocus = saveTyped("radar", useRadar, ({ focus }) => (focus ? { focus } : {}));

const { getState: state, setState } = useRadar;
const { toast } = useUi.getState();

/** Only the newest answer counts: an older one would take away what was filtered since. */
let newestLoad = 0;

export function enterRadar(): () => void {
  void loadFeed();
  return () => {
    newestLoad += 1;
    setState({ ...AT_FIRST, focus: state().focus }, true);
  };
}

export async function loadFeed(refresh = false): Promise<void> {
  newestLoad += 1;
  const load = newestLoad;
  setState({ feedLoading: true, feedError: null });
  try {
    const feed = await api.hotnews.feed(refresh ? { refresh } : {});
    if (load !== newestLoad) return;
    // Nothing new came: what was analysed and filtered stays.
    if (feed.fetchedAt === state().feed?.fetchedAt) return setState({ feed, feedLoading: false });
    setState({
      feed,
      topics: feed.topics,
      filter: NO_FILTER,
      analyzed: false,
      analysisError: null,
      feedLoading: false,
    });
  } catch (error) {
    if (load !== newestLoad) return;
    const feedError = messageOf(error, "热点数据拉取失败");
    setState({ feedError, feedLoading: false });
    toast(`${feedError}，可稍后重试或检查热点数据源配置`, "error");
  }
}

export function changeFilter(fields: Partial<HotTopicFilter>): void {
  setState(({ filter }) => ({ filter: { ...filter, ...fields } }));
}

export function resetHotFilters(): void {
  setState({ filter: NO_FILTER });
}

export function selectTopic(id: string | null): void {
  setState({ selectedId: id });
}

export function changeFocus(focus: string): void {
  setState({ focus });
}

/** A word that is there already stays. */
export function addToFocus(word: string): void {
  const { focus } = state();
  if (!focus.includes(word)) setState({ focus: [focus.trim(), word].filter(Boolean).join(" ") });
}

/** Scores one topic, or the whole list: only that marks the list as analysed and sorts it. */
export async function runAnalyze(target?: RadarTopic): Promise<void> {
  const topics = target ? [target] : state().topics;
  if (topics.length === 0) {
    toast("还没有可分析的热点", "error");
    return;
  }
  setState({ analyzing: true, analysisError: null });
  try {
    const instruction = state().focus.trim();
    const { insights } = await api.hotnews.analyze({ topics, ...(instruction && { instruction }) });
    setState((now) => ({
      topics: mergeTopicInsights(now.topics, insights),
      ...(!target && { analyzed: true, filter: { ...now.filter, sortByRelevance: true } }),
    }));
    toast(
      target ? "这条热点已用本地规则完成分析" : `已完成 ${insights.length} 条热点的本地舆情分析`,
      "success",
    );
  } catch (error) {
    const analysisError = messageOf(error, "舆情分析失败");
    setState({ analysisError });
    toast(analysisError, "error");
  } finally {
    setState({ analyzing: false });
  }
}
