/*
 * Lists the sessions and lets the creator start, select and delete them. The session store holds
 * the list and the selection; the panel itself only remembers whether the list has been loaded and
 * which session awaits confirmation of its deletion. The first of these goes to RouteSyncEffect,
 * which may give up an id in the address only when a fresh list doesn't have it. Deleting takes
 * two steps: a row sets the id, and the dialog confirms it.
 */
import { Plus, Trash2, WandSparkles } from "lucide-react";
import { memo, useEffect, useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import { useEachFrame } from "../../browser/useEachFrame.ts";
import { SubPanel } from "../../shell/SubPanel.tsx";
import { useSessions } from "../../stores/sessions/sessions.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { appearAfter } from "../../widgets/appearAfter.ts";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Row } from "../../widgets/Row.tsx";
import { SkeletonList } from "../../widgets/Skeleton.tsx";
import { useLongList } from "../../widgets/useLongList.ts";
import { useShownLoading } from "../../widgets/useShownLoading.ts";
import { RouteSyncEffect } from "./RouteSyncEffect.ts";
import styles from "./SessionListPanel.module.css";

export default function SessionListPanel() {
  // Taken through useEachFrame and not directly from the store as the other values are, and cut
  // down by useLongList for drawing. Whether the list is empty is judged by the whole of it.
  const sessions = useEachFrame(useSessions, (state) => state.sessions);
  const shown = useLongList(sessions);
  const activeId = useSessions((state) => state.activeId);
  const loading = useSessions((state) => state.loading);
  const { load, create, remove, select } = useSessions.getState();
  const toast = useToast();
  // Not the same as loading being false, which may also hold before the first load has begun.
  const [isListFresh, setIsListFresh] = useState(false);
  // Serves as the dialog's open state too: null means closed, an id means open for that session.
  const [confirmId, setConfirmId] = useState<string | null>(null);

  useEffect(() => {
    void load().then(() => setIsListFresh(true));
  }, [load]);

  async function createSession() {
    // A failed creation shows in an empty result, not in an exception, hence no try here, unlike
    // in the deletion below.
    if (!(await create())) toast("新建失败，请重试", "error");
  }

  async function removeSession(id: string) {
    try {
      await remove(id);
      // Selected by the deletion, the next one isn't remembered yet.
      const { activeId: next } = useSessions.getState();
      // With no session left there is nothing to select, and only the toast follows.
      if (next) select(next);
      toast("会话已删除", "success");
    } catch (error) {
      toast(messageOf(error, "删除失败，请重试"), "error");
    }
  }

  // The loading hook is called within the condition, but at its very start, so it runs in each
  // render as React demands. An empty list shows the skeleton while that hook says so, and the
  // note afterwards.
  return (
    <>
      <SubPanel
        title="会话"
        actions={<IconButton icon={<Plus />} label="新建会话" onClick={createSession} />}
      >
        {useShownLoading(loading, sessions.length === 0) ? (
          <SkeletonList rows={7} />
        ) : sessions.length === 0 ? (
          <Note className={styles.none}>还没有会话，发出第一条消息就会开始。</Note>
        ) : (
          shown.map(({ id, title, updatedAt }, place) => (
            <SessionRow
              key={id}
              id={id}
              title={title}
              updatedAt={updatedAt}
              place={place}
              current={id === activeId}
              onSelect={select}
              onDelete={setConfirmId}
            />
          ))
        )}
      </SubPanel>
      <RouteSyncEffect activeId={activeId} isListFresh={isListFresh} />
      <DeleteSessionDialog
        open={confirmId !== null}
        title={sessions.find(({ id }) => id === confirmId)?.title}
        onClose={() => setConfirmId(null)}
        onConfirm={() => confirmId && removeSession(confirmId)}
      />
    </>
  );
}

/**
 * Gets plain values and functions that take the id, instead of a closure for each row. So the memo
 * holds, and selecting another session draws only the two rows whose current changes.
 */
const SessionRow = memo(function SessionRow({
  id,
  title,
  updatedAt,
  place,
  current,
  onSelect,
  onDelete,
}: {
  id: string;
  title: string;
  updatedAt: string;
  place: number;
  current: boolean;
  onSelect: (id: string) => void;
  onDelete: (id: string) => void;
}) {
  const timeAgo = useTimeAgo();
  // An empty age leaves just the word for a conversation, without a dangling dot.
  const age = timeAgo(updatedAt);
  return (
    <Row
      className={styles.session}
      style={appearAfter(place, 35)}
      icon={<WandSparkles aria-hidden />}
      title={title}
      detail={age ? `对话 · ${age}` : "对话"}
      tooltip={title}
      current={current}
      onPress={() => onSelect(id)}
      actions={
        <IconButton
          size="sm"
          tone="danger"
          icon={<Trash2 />}
          label="删除会话"
          onClick={() => onDelete(id)}
        />
      }
      quietActions
    />
  );
});

/**
 * The title is undefined when no listed session has the id, as after closing; the sentence then
 * does without the name and its brackets.
 */
function DeleteSessionDialog({
  open,
  title,
  onClose,
  onConfirm,
}: {
  open: boolean;
  title: string | undefined;
  onClose: () => void;
  onConfirm: () => unknown;
}) {
  return (
    <ConfirmDialog
      open={open}
      onClose={onClose}
      title="删除会话"
      desc={
        <>
          确定删除会话
          {title && (
            <>
              「<b>{title}</b>」
            </>
          )}
          吗？会话内的全部消息（含生成记录）将被永久移除，此操作不可撤销。
        </>
      }
      dangerText="删除会话"
      onConfirm={onConfirm}
    />
  );
}
