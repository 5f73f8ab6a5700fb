import { ChevronRight, Flame } from "lucide-react";
import { memo } from "react";
import { Row } from "../../../widgets/Row.tsx";
import styles from "./HotRow.module.css";
import { RelevanceBadge } from "./RelevanceBadge.tsx";
import { hashTag, type RadarTopic } from "./topics.ts";
import { selectTopic } from "./useRadar.ts";

const TAGS_AT_MOST = 3;

export const HotRow = memo(function HotRow({
  topic,
  rank,
  active,
}: {
  topic: RadarTopic;
  rank: number;
  active: boolean;
}) {
  const { id, title, source, hot, tags = [], relevance } = topic;
  return (
    <Row
      className={styles.topic}
      current={active}
      tooltip={title}
      icon={<b className={styles.rank}>{String(rank).padStart(2, "0")}</b>}
      title={title}
      detail={
        <span className={styles.meta}>
          <b>{source}</b>
          {hot && (
            <span>
              <Flame aria-label="热度" />
              {hot}
            </span>
          )}
          {tags.slice(0, TAGS_AT_MOST).map((tag, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a feed may repeat a tag
            <span key={place}>{hashTag(tag)}</span>
          ))}
        </span>
      }
      trailing={
        <>
          {relevance !== undefined && <RelevanceBadge relevance={relevance} />}
          <ChevronRight className={styles.arrow} aria-hidden />
        </>
      }
      onPress={() => selectTopic(id)}
    />
  );
});
