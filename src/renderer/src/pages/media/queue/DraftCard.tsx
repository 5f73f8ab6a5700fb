import { Image } from "lucide-react";
import type { MouseEvent } from "react";
import type { PublishDraft, PublishPlatform } from "../../../../../shared/types/publish.ts";
import { isUnfinished } from "../../../../../shared/work/brokenOff.ts";
import { lengthText } from "../../../text/format.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { FactRow } from "../../../widgets/BadgeRow.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { Chip } from "../../../widgets/Chip.tsx";
import { draftTitle } from "../drafts/draftList.ts";
import { draftStatusMeta } from "../drafts/draftStatus.ts";
import { platformName } from "../drafts/platforms.ts";
import styles from "./DraftCard.module.css";

export function DraftCard({
  draft,
  onEdit,
  onCopy,
  onAdvance,
  onDelete,
}: {
  draft: PublishDraft;
  onEdit: (draft: PublishDraft) => void;
  onCopy: (draft: PublishDraft, platform: PublishPlatform) => void;
  onAdvance: (draft: PublishDraft) => void;
  onDelete: (draft: PublishDraft) => void;
}) {
  const timeAgo = useTimeAgo();
  const { title, content, platforms, images = [], status, updatedAt } = draft;
  const { label, badge, action } = draftStatusMeta(status);

  function advance({ detail }: MouseEvent) {
    // After the first click of two another card may lie under the pointer: the newest stands in front.
    if (detail < 2) onAdvance(draft);
  }

  return (
    <Card className={styles.draft}>
      <header className={styles.head}>
        <Badge soft tone={badge}>
          {label}
        </Badge>
        {isUnfinished(draft) && (
          <Badge soft tone="warning">
            未写完
          </Badge>
        )}
        <h3 title={title}>{draftTitle(title)}</h3>
        <time dateTime={updatedAt}>{timeAgo(updatedAt)}</time>
      </header>
      <p className={styles.excerpt}>{content || "（正文为空，点「编辑」继续写）"}</p>
      <div className={styles.platforms}>
        {platforms.map((platform) => (
          <Chip
            key={platform}
            size="sm"
            title={`复制${platformName(platform)}适配文案`}
            onClick={() => onCopy(draft, platform)}
          >
            {platformName(platform)}
          </Chip>
        ))}
        <FactRow>
          {images.length > 0 && (
            <span title="配图">
              <Image aria-label="配图" />
              {images.length}
            </span>
          )}
          <span>{lengthText(content)}</span>
        </FactRow>
      </div>
      <footer className={styles.actions}>
        <Button size="sm" onClick={() => onEdit(draft)}>
          编辑
        </Button>
        <Button
          size="sm"
          title="复制第一个平台的适配文案"
          onClick={() => onCopy(draft, platforms[0] ?? "xiaohongshu")}
        >
          复制
        </Button>
        <Button size="sm" onClick={advance}>
          {action}
        </Button>
        <Button size="sm" variant="quiet-danger" onClick={() => onDelete(draft)}>
          删除
        </Button>
      </footer>
    </Card>
  );
}
