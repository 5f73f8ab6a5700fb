import { Undo2 } from "lucide-react";
import { useState } from "react";
import { useCanvas } from "../../../../canvas/useCanvas.ts";
import { RemedyButton } from "../../../../studio/RemedyButton.tsx";
import { Badge } from "../../../../widgets/Badge.tsx";
import { ConfirmDialog } from "../../../../widgets/ConfirmDialog.tsx";
import { classNames } from "../../../../widgets/classNames.ts";
import type { ShownTurn } from "./assistantChat.ts";
import styles from "./ChatTurn.module.css";

const WARNINGS_SHOWN = 3;

export function ChatTurn({ turn, onUndo }: { turn: ShownTurn; onUndo: () => void }) {
  const { role, content, error, opCount = 0, opLabels = [], warnings = [], claim } = turn;
  const { undo, undone } = turn;
  const [isAsking, setIsAsking] = useState(false);

  /** The answer's own nodes go, with what the creator has written in them since. */
  function onUndoPress() {
    if (useCanvas.getState().undoTakesWriting()) setIsAsking(true);
    else onUndo();
  }

  return (
    <article className={styles.turn} data-role={role}>
      <p className={classNames(styles.bubble, error && styles.error)}>{content}</p>
      {error && <RemedyButton message={content} />}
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
      {claim && (
        <details className={styles.claim}>
          <summary>助手原话</summary>
          {claim}
        </details>
      )}
      <ConfirmDialog
        open={isAsking}
        onClose={() => setIsAsking(false)}
        icon={<Undo2 />}
        title="撤销这一轮操作？"
        desc="这一轮新建的节点，你后来又改过。撤销会把它们一起删掉，你写的内容还能在原处换回来。"
        dangerText="仍要撤销"
        onConfirm={onUndo}
      />
    </article>
  );
}
