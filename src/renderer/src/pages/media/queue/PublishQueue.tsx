import { ClipboardList, Flame, Plus } from "lucide-react";
import { useState } from "react";
import type { DraftStatus, PublishDraft } from "../../../../../shared/types/publish.ts";
import { Button } from "../../../widgets/Button.tsx";
import { CardGrid, SkeletonGrid } from "../../../widgets/CardGrid.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { FailedState } from "../../../widgets/EmptyState.tsx";
import { ChipTabs } from "../../../widgets/Filters.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { useLongList } from "../../../widgets/useLongList.ts";
import { draftTitle, filterDraftsByStatus } from "../drafts/draftList.ts";
import { DRAFT_STATUS_META } from "../drafts/draftStatus.ts";
import { openEdit, openNewDraft } from "../drafts/useDraftEditor.ts";
import { refreshDrafts, useDrafts } from "../drafts/useDrafts.ts";
import { DraftCard } from "./DraftCard.tsx";
import { advanceDraft, confirmDelete, copyDraftFor } from "./publishing.ts";

const FILTERS = ["all", "draft", "ready", "published"] as const satisfies (DraftStatus | "all")[];

type QueueFilter = (typeof FILTERS)[number];

export function PublishQueue({ onStartFromHot }: { onStartFromHot: () => void }) {
  const { drafts, isLoading, error } = useDrafts();
  const [filter, setFilter] = useState<QueueFilter>("all");
  const [deleted, setDeleted] = useState<PublishDraft | null>(null);
  const shown = useLongList(filterDraftsByStatus(drafts, filter));

  function list() {
    if (isLoading && drafts.length === 0) return <SkeletonGrid cards={3} />;
    if (error) return <FailedState title={error} onRetry={() => void refreshDrafts()} />;
    if (shown.length === 0) {
      return <EmptyQueue hasDrafts={drafts.length > 0} onStartFromHot={onStartFromHot} />;
    }
    return (
      <CardGrid>
        {shown.map((draft) => (
          <DraftCard
            key={draft.id}
            draft={draft}
            onEdit={openEdit}
            onCopy={copyDraftFor}
            onAdvance={advanceDraft}
            onDelete={setDeleted}
          />
        ))}
      </CardGrid>
    );
  }

  return (
    <Section
      title="发布队列"
      desc="草稿 → 待发布 → 已发布；点平台徽章可复制对应平台的适配文案。发布只打开平台创作页，不代替你点击发布。"
      action={
        <Button icon={<Plus />} onClick={openNewDraft}>
          新建草稿
        </Button>
      }
    >
      <ChipTabs
        label="草稿状态"
        chips={FILTERS}
        textOf={(status) => (status === "all" ? "全部" : DRAFT_STATUS_META[status].label)}
        countOf={(status) => filterDraftsByStatus(drafts, status).length}
        value={filter}
        onChange={setFilter}
      />
      {list()}
      <ConfirmDialog
        open={deleted !== null}
        onClose={() => setDeleted(null)}
        title="删除草稿"
        desc={`确定删除「${draftTitle(deleted?.title)}」吗？删除后不可恢复，已发布到平台的内容不受影响。`}
        dangerText="确认删除"
        onConfirm={() => deleted && confirmDelete(deleted)}
      />
    </Section>
  );
}

function EmptyQueue({
  hasDrafts,
  onStartFromHot,
}: {
  hasDrafts: boolean;
  onStartFromHot: () => void;
}) {
  return (
    <EmptyCard
      icon={<ClipboardList aria-hidden />}
      title={hasDrafts ? "这个状态下没有草稿" : "还没有发布草稿"}
      desc={
        hasDrafts
          ? "切换到「全部」查看其他状态的草稿，或从热点生成一篇新的。"
          : "从上方热点点「用这个热点写文章」，或点「新建草稿」直接写。生成后可选择平台、配图并保存到队列。"
      }
      action={
        <>
          <Button icon={<Flame />} onClick={onStartFromHot}>
            从热点开始创作
          </Button>
          <Button icon={<Plus />} onClick={openNewDraft}>
            新建草稿
          </Button>
        </>
      }
    />
  );
}
