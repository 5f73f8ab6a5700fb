import { Undo2 } from "lucide-react";
import { useState } from "react";
import { useCanvas } from "../../../../canvas/useCanvas.ts";
import { Badge } from "../../../../widgets/Badge.tsx";
import { ConfirmDialog } from "../../../../widgets/ConfirmDialog.tsx";
import { classNames } from "../../../../widgets/classNames.ts";
import type { ShownTurn } from "./assistantChat.ts";
import styles from "./ChatTurn.module.css";

const WARNINGS_SHOWN = 3;

export function ChatTurn({ turn, onUndo }: { turn: ShownTurn; onUndo: () => void }) {
  const { role, content, error, opCount = 0, opLabels = [], warnings = [], undo, undone } = turn;
  const [isAsking, setIsAsking] = useState(false);

  /** Undoing puts back the whole canvas as it was, with what the creator has written since. */
  function onUndoPress() {
    if (useCanvas.getState().editedSinceTurn) setIsAsking(true);
    else onUndo();
  }

  return (
    <article className={styles.turn} data-role={role}>
      <p className={classNames(styles.bubble, error && styles.error)}>{content}</p>
      {opCount > 0 && (
        <div className={styles.operations}>
          <div>
            已执行 {opCount} 个画布操作
            {undone && <Badge>已撤销</Badge>}
            {undo && (
              <button type="button" onClick={onUndoPress}>
                <Undo2 size={13} aria-hidden />
                撤销本轮
              </button>
            )}
          </div>
          <ul>
            {opLabels.map((label) => (
              <li key={label}>{label}</li>
            ))}
          </ul>
        </div>
      )}
      {warnings.length > 0 && (
        <p className={styles.warnings}>{warnings.slice(0, WARNINGS_SHOWN).join(" · ")}</p>
      )}
      <ConfirmDialog
        open={isAsking}
        onClose={() => setIsAsking(false)}
        icon={<Undo2 />}
        title="撤销这一轮操作？"
        desc="这一轮之后你还新建或编辑过节点。撤销会把画布恢复到这一轮之前，这些改动也会一起消失。"
        dangerText="仍要撤销"
        onConfirm={onUndo}
      />
    </article>
  );
}
