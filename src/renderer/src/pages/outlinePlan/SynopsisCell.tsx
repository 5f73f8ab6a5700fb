import { useEffect, useRef } from "react";
import type { Chapter } from "../../../../shared/types/project.ts";
import { Button } from "../../widgets/Button.tsx";
import { classNames } from "../../widgets/classNames.ts";
import { Notice } from "../../widgets/Notice.tsx";
import { TextArea } from "../../widgets/TextField.tsx";
import styles from "./SynopsisCell.module.css";
import {
  dropSynopsis,
  editSynopsis,
  saveSynopsis,
  typedSynopsis,
  typeSynopsis,
  useSynopsisEdit,
} from "./synopsisEdit.ts";

/** A chapter's synopsis, which turns into a text field where it stands. */
export function SynopsisCell({ projectId, chapter }: { projectId: string; chapter: Chapter }) {
  const isEdited = useSynopsisEdit(({ edit }) => edit?.chapterId === chapter.id);
  const button = useRef<HTMLButtonElement>(null);
  const wasEdited = useRef(false);

  // Whoever edits by keyboard goes on from the same chapter.
  useEffect(() => {
    if (wasEdited.current && !isEdited && document.activeElement === document.body) {
      button.current?.focus({ preventScroll: true });
    }
    wasEdited.current = isEdited;
  }, [isEdited]);

  if (isEdited) return <SynopsisField stored={chapter.synopsis} />;
  return (
    <button
      ref={button}
      type="button"
      className={classNames(styles.synopsis, !chapter.synopsis && styles.empty)}
      title="点击编辑梗概"
      onClick={() => editSynopsis(projectId, chapter)}
    >
      {chapter.synopsis || "点击添加梗概…"}
    </button>
  );
}

function SynopsisField({ stored }: { stored: string }) {
  const { edit, isSaving } = useSynopsisEdit();
  return (
    <div className={styles.field}>
      {edit && edit.stored.trim() !== stored.trim() && (
        <Notice
          tone="warning"
          title="这一章的梗概在别处更新过："
          action={
            <Button size="sm" onClick={dropSynopsis}>
              换成现在的
            </Button>
          }
        >
          {stored}
        </Notice>
      )}
      <TextArea
        savedBy={typedSynopsis}
        autoFocus
        onFocus={({ target }) => target.setSelectionRange(target.value.length, target.value.length)}
        aria-label="梗概"
        placeholder="这一章会发生什么？一句话或几个情节点。"
        value={edit?.text ?? ""}
        onChange={typeSynopsis}
      />
      <div className={styles.actions}>
        <Button size="sm" busy={isSaving} onClick={saveSynopsis}>
          保存
        </Button>
        <Button size="sm" variant="quiet" disabled={isSaving} onClick={dropSynopsis}>
          取消
        </Button>
      </div>
    </div>
  );
}
