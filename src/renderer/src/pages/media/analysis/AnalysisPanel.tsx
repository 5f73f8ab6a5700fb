/*
 * Takes a focus from the user, starts the scoring of all topics and shows what came of it.
 * Everything lives in the radar store: the panel calls its actions, and the results come back as a
 * relevance on the topics themselves. Once the store says analyzed, the findings replace the hint,
 * and their chips change the filter held in that same store.
 */
import { ScanSearch } from "lucide-react";
import { useMemo } from "react";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Chip } from "../../../widgets/Chip.tsx";
import { ChoiceRow } from "../../../widgets/ChoiceRow.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { Row } from "../../../widgets/Row.tsx";
import { TextArea } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { RelevanceBadge } from "../radar/RelevanceBadge.tsx";
import {
  collectTopicTags,
  MIN_RELEVANCE,
  sortTopicsByRelevance,
  summarizeRelevance,
} from "../radar/topics.ts";
import {
  addToFocus,
  changeFilter,
  changeFocus,
  resetHotFilters,
  runAnalyze,
  selectTopic,
  typedFocus,
  useRadar,
} from "../radar/useRadar.ts";
import styles from "./AnalysisPanel.module.css";

/**
 * A chip looks pressed as soon as its word stands anywhere in the focus, typed or added: "短剧出海"
 * lights both 短剧 and 出海.
 */
const QUICK_FOCUS = ["短剧", "小说", "带货", "小红书", "公众号", "出海"];
/**
 * The most topics listed under 重点关注.
 */
const HIGHLIGHTED = 3;

/** Scores the topics by keywords; no model is asked. */
export function AnalysisPanel() {
  // The button names a reason in missing while there are no topics, and false once there is one.
  // An analysis error is shown next to earlier findings and doesn't remove them.
  const { topics, focus, analyzing, analyzed, analysisError } = useRadar();
  return (
    <TitledCard
      title="AI 舆情监控助手"
      aside={
        <Badge soft tone={analyzed ? "success" : "neutral"}>
          {analyzed ? "已分析" : "未分析"}
        </Badge>
      }
      desc="本地规则 · 不消耗 token"
    >
      <Field label="舆情摘要 · 关注方向（可选）">
        <TextArea
          savedBy={typedFocus}
          rows={2}
          placeholder="例如：短剧 / 小说 / 带货 / 小红书 运营…"
          value={focus}
          onChange={changeFocus}
        />
      </Field>
      <div className={styles.chips}>
        {QUICK_FOCUS.map((word) => (
          <Chip
            key={word}
            size="sm"
            pressed={focus.includes(word)}
            onClick={() => addToFocus(word)}
          >
            {word}
          </Chip>
        ))}
      </div>
      <Button
        icon={<ScanSearch />}
        busy={analyzing}
        busyText="正在分析…"
        missing={topics.length === 0 && "还没有热点，先刷新热榜"}
        onClick={() => void runAnalyze()}
      >
        {analyzed ? "重新分析全部热点" : "AI 分析全部热点"}
      </Button>
      {analysisError && <Notice tone="danger">{analysisError}</Notice>}
      {analyzed ? (
        <Findings />
      ) : (
        <Note>分析后会给出分类与相关度，并能筛选「相关度 ≥60」、标签和只看高相关热点。</Note>
      )}
      <Note>
        本地规则按关键词分类 + 热度打分，不调用模型、不消耗 token，未配置 API Key
        也能用；关注方向只用于提高相关度权重。
      </Note>
    </TitledCard>
  );
}

/**
 * Mounted only after an analysis. The filter isn't kept here, so it survives when this part goes
 * away and comes back.
 */
function Findings() {
  const { topics, filter } = useRadar();
  // Tiers, tags and highlights are worked out from all topics, whatever the filter says. Filtering
  // by a tag therefore leaves the counts and the other tags in place, and the memos are not redone
  // for it.
  const { high, mid, low } = useMemo(() => summarizeRelevance(topics), [topics]);
  const tags = useMemo(() => collectTopicTags(topics), [topics]);
  // Topics without a score are dropped before the cut, so they can't take one of the three places.
  // The test is for undefined because 0 is a real score: scores of 80, 0 and none leave two rows.
  const highlighted = useMemo(
    () =>
      sortTopicsByRelevance(topics)
        .filter(({ relevance }) => relevance !== undefined)
        .slice(0, HIGHLIGHTED),
    [topics],
  );
  const { minRelevance, onlyHigh, sortByRelevance } = filter;
  // The chip switches between MIN_RELEVANCE and 0, where 0 means no lower bound. Its label spells
  // the number out instead of reading the constant, so the two have to be changed together. The
  // tag chips work alike: one tag at a time, and a click on the chosen one sets null.
  const isAboveMid = minRelevance >= MIN_RELEVANCE;
  return (
    <>
      <dl className={styles.tiers}>
        <Tier label="高相关" count={high} tone="success" />
        <Tier label="中相关" count={mid} tone="warning" />
        <Tier label="低相关" count={low} tone="neutral" />
      </dl>
      {highlighted.length > 0 && (
        <div>
          <h4 className={styles.label}>重点关注</h4>
          {highlighted.map(({ id, title, relevance = 0 }) => (
            <Row
              key={id}
              icon={<RelevanceBadge relevance={relevance} />}
              title={title}
              tooltip="查看热点详情"
              onPress={() => selectTopic(id)}
            />
          ))}
        </div>
      )}
      <ChoiceRow label="相关度筛选">
        <Chip
          size="sm"
          pressed={isAboveMid}
          onClick={() => changeFilter({ minRelevance: isAboveMid ? 0 : MIN_RELEVANCE })}
        >
          相关度 ≥60
        </Chip>
        <Chip size="sm" pressed={onlyHigh} onClick={() => changeFilter({ onlyHigh: !onlyHigh })}>
          只看高相关 ≥75
        </Chip>
        <Chip
          size="sm"
          pressed={sortByRelevance}
          onClick={() => changeFilter({ sortByRelevance: !sortByRelevance })}
        >
          按相关度排序
        </Chip>
      </ChoiceRow>
      <ChoiceRow label="标签筛选">
        {tags.length === 0 && "暂无标签"}
        {tags.map(({ tag, count }) => (
          <Chip
            key={tag}
            size="sm"
            pressed={tag === filter.tag}
            count={count}
            onClick={() => changeFilter({ tag: tag === filter.tag ? null : tag })}
          >
            #{tag}
          </Chip>
        ))}
      </ChoiceRow>
      <Button size="sm" variant="quiet" onClick={resetHotFilters}>
        重置全部筛选
      </Button>
    </>
  );
}

/**
 * HTML lets a div group a dt with its dd inside a dl, which gives each tier an element to carry
 * its tone.
 */
function Tier({ label, count, tone }: { label: string; count: number; tone: string }) {
  return (
    <div data-tone={tone}>
      <dt>{label}</dt>
      <dd>{count}</dd>
    </div>
  );
}
