import { TriangleAlert } from "lucide-react";
import { errorAlone, mayBeMade, payloadWasSaved } from "../../../../shared/capcutFailure.ts";
import type { CapcutDraft } from "../../../../shared/types/capcut.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Note } from "../../widgets/Note.tsx";
import styles from "./CapcutDraftCard.module.css";
import { capcutStatusMeta } from "./draftStatus.ts";

export function CapcutDraftCard({
  draft,
  isTold,
  pendingDelete,
  removing,
  onOpen,
  onAskDelete,
  onCancelDelete,
  onDelete,
}: {
  draft: CapcutDraft;
  /** Whether the page says elsewhere why it failed. */
  isTold: boolean;
  pendingDelete: boolean;
  removing: boolean;
  onOpen: () => void;
  onAskDelete: () => void;
  onCancelDelete: () => void;
  onDelete: () => void;
}) {
  const timeAgo = useTimeAgo();
  const { status, name, createdAt, baseUrl, error } = draft;
  const { label, tone } = capcutStatusMeta(draft);
  return (
    <Card className={styles.draft} data-tone={tone}>
      <div className={styles.head}>
        <Badge soft tone={tone}>
          {label}
        </Badge>
        <h3 title={name}>{name}</h3>
        <time dateTime={createdAt}>{timeAgo(createdAt)}</time>
      </div>
      <p className={styles.meta}>
        {baseUrl ? <code title={baseUrl}>{baseUrl}</code> : <span>默认接口</span>}
        <span>{new Date(createdAt).toLocaleString("zh-CN")}</span>
      </p>
      {status === "error" && !isTold && (
        <>
          {error && (
            <Note icon={<TriangleAlert aria-hidden />} tone="danger">
              {mayBeMade(draft) ? error : errorAlone(error)}
            </Note>
          )}
          {!mayBeMade(draft) && (
            <Note>
              {payloadWasSaved(draft)
                ? "草稿 JSON 已保存；修好接口或换自建地址后可重试。"
                : "修好接口或换自建地址后可重试。"}
            </Note>
          )}
        </>
      )}
      <div className={styles.actions}>
        <Button size="sm" onClick={onOpen}>
          打开链接
        </Button>
        {pendingDelete && (
          <Button size="sm" variant="danger" busy={removing} busyText="删除中…" onClick={onDelete}>
            确认删除
          </Button>
        )}
        {/* One button in one place: the focus stays, and a double click deletes nothing. */}
        <Button
          size="sm"
          variant={pendingDelete ? "plain" : "quiet-danger"}
          onClick={pendingDelete ? onCancelDelete : onAskDelete}
        >
          {pendingDelete ? "取消" : "删除"}
        </Button>
      </div>
    </Card>
  );
}
