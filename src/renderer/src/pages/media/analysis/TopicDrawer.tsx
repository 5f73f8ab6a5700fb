import { Copy, ExternalLink, Flame, PenLine, ScanSearch } from "lucide-react";
import { isWebAddress } from "../../../../../shared/isWebAddress.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { openOutside } from "../../../studio/openOutside.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { BadgeRow } from "../../../widgets/BadgeRow.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { DetailPart, Well } from "../../../widgets/DetailPart.tsx";
import { Drawer } from "../../../widgets/Drawer.tsx";
import { openCompose } from "../composer/useComposer.ts";
import { RelevanceBadge } from "../radar/RelevanceBadge.tsx";
import { hashTag, type RadarTopic } from "../radar/topics.ts";
import { runAnalyze, selectTopic, useRadar } from "../radar/useRadar.ts";
import styles from "./TopicDrawer.module.css";

export function TopicDrawer({ topic }: { topic: RadarTopic }) {
  const isAnalyzing = useRadar((radar) => radar.analyzing);
  const { title, source, hot, url = "", tags = [], insight, relevance } = topic;
  return (
    <Drawer
      open
      title="热点详情"
      onClose={() => selectTopic(null)}
      footer={
        <>
          <p>
            生成会使用「{PAGE_LABEL.settings}」中的默认文本模型并消耗 token；发布需在平台页面确认。
          </p>
          <Button icon={<ScanSearch />} busy={isAnalyzing} onClick={() => void runAnalyze(topic)}>
            AI 分析这条
          </Button>
          <Button variant="primary" icon={<PenLine />} onClick={() => openCompose(topic)}>
            用这个热点写文章
          </Button>
        </>
      }
    >
      <div className={styles.topic}>
        <BadgeRow>
          <Badge soft>来源 · {source}</Badge>
          {hot && (
            <Badge soft tone="accent" icon={<Flame aria-hidden />}>
              热度 · {hot}
            </Badge>
          )}
          {relevance !== undefined && <RelevanceBadge named relevance={relevance} />}
        </BadgeRow>
        <h3 className={styles.title}>{title}</h3>
        <BadgeRow>
          {tags.length === 0 && <span className={styles.none}>暂无标签</span>}
          {tags.map((tag, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a feed may repeat a tag
            <Badge key={place}>{hashTag(tag)}</Badge>
          ))}
        </BadgeRow>
        <div className={styles.links}>
          {isWebAddress(url) && (
            <Button size="sm" icon={<ExternalLink />} onClick={() => openOutside(url)}>
              打开原文
            </Button>
          )}
          <Button
            size="sm"
            icon={<Copy />}
            onClick={() => void copyAndTell(title, "热点标题已复制", "复制失败，请手动选择")}
          >
            复制标题
          </Button>
        </div>
        <DetailPart title="AI 舆情摘要">
          <Well>
            {insight ?? (
              <span className={styles.none}>
                尚未分析。点下方「AI 分析这条」，用本地规则给出分类与相关度（不消耗 token）。
              </span>
            )}
          </Well>
        </DetailPart>
      </div>
    </Drawer>
  );
}
