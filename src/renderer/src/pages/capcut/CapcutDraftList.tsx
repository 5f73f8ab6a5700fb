import { RefreshCw } from "lucide-react";
import type { CapcutDraft } from "../../../../shared/types/capcut.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { Section } from "../../widgets/Section.tsx";
import { CapcutDraftCard } from "./CapcutDraftCard.tsx";
import styles from "./CapcutDraftList.module.css";

/** The drafts made so far, of every work. */
export function CapcutDraftList({
  drafts,
  toldId,
  pendingDeleteId,
  removingId,
  onRefresh,
  onOpen,
  onAskDelete,
  onCancelDelete,
  onDelete,
}: {
  /** Null when they couldn't be read. */
  drafts: CapcutDraft[] | null;
  /** The draft whose failure the page tells elsewhere. */
  toldId?: string;
  pendingDeleteId: string;
  removingId: string;
  onRefresh: () => void;
  onOpen: (id: string) => void;
  onAskDelete: (id: string) => void;
  onCancelDelete: () => void;
  onDelete: (id: string) => void;
}) {
  return (
    <Section
      title="草稿记录"
      aside={drafts && <Badge soft>{drafts.length} 条</Badge>}
      action={
        <Button size="sm" icon={<RefreshCw />} onClick={onRefresh}>
          刷新
        </Button>
      }
    >
      {!drafts && <Notice tone="danger">草稿记录加载失败</Notice>}
      {drafts?.length === 0 && (
        <Note>还没有剪映草稿。选择作品后点「生成剪映草稿」，成功或失败都会留一条记录。</Note>
      )}
      {drafts && drafts.length > 0 && (
        <ul className={styles.drafts}>
          {drafts.map((draft) => (
            <li key={draft.id}>
              <CapcutDraftCard
                draft={draft}
                isTold={draft.id === toldId}
                pendingDelete={draft.id === pendingDeleteId}
                removing={draft.id === removingId}
                onOpen={() => onOpen(draft.id)}
                onAskDelete={() => onAskDelete(draft.id)}
                onCancelDelete={onCancelDelete}
                onDelete={() => onDelete(draft.id)}
              />
            </li>
          ))}
        </ul>
      )}
    </Section>
  );
}
