import { ArrowLeftToLine, Copy } from "lucide-react";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { CutOffNote } from "../../../studio/CutOffNote.tsx";
import type { SessionPromptHandle } from "../../../studio/useSessionPrompt.ts";
import { lengthText } from "../../../text/format.ts";
import { Button } from "../../../widgets/Button.tsx";
import { ReplyStream } from "../frame/ReplyStream.tsx";
import { ScriptField } from "../ScriptField.tsx";
import styles from "./DialoguePanel.module.css";
import {
  dropRewrite,
  offeredRewrite,
  takeRewriteBack,
  typedRewrites,
  typeRewrite,
  useDialogueWork,
} from "./dialogueWork.ts";

interface RewritePaneProps {
  /** The key of its `useDialogueWork`. */
  workKey: string;
  prompt: SessionPromptHandle;
  onApply: () => void;
}

export function RewritePane({ workKey, prompt, onApply }: RewritePaneProps) {
  const work = useDialogueWork(workKey);
  const { rewrite, cutOff } = work;
  const kept = offeredRewrite(work);
  const { isRunning } = prompt;
  const isBlank = isRunning || !rewrite.trim();
  const count = rewrite ? lengthText(rewrite) : "待生成";

  return (
    <section aria-label="改写结果">
      <h4>
        改写结果
        <small>{isRunning ? "生成中…" : count}</small>
      </h4>
      {rewrite && cutOff && !isRunning && <CutOffNote />}
      {isRunning ? (
        <ReplyStream label="正在改写…" text={prompt.text} className={styles.stream} />
      ) : (
        <ScriptField
          field={{
            textKey: `${workKey}/rewrite`,
            savedBy: typedRewrites,
            text: rewrite,
            onType: (typed) => typeRewrite(workKey, typed),
            replaced: kept?.rewrite,
            onTakeBack: () => kept && takeRewriteBack(workKey, kept),
            onDismiss: () => kept && dropRewrite(workKey, kept),
          }}
          lines={14}
          label="改写结果"
          placeholder="改写结果会出现在这里，可以直接编辑后再应用。"
        />
      )}
      <div className={styles.actions}>
        <Button
          variant="quiet"
          icon={<Copy />}
          disabled={isBlank}
          onClick={() => copyAndTell(rewrite, "改写结果已复制", "复制失败")}
        >
          复制
        </Button>
        <Button icon={<ArrowLeftToLine />} missing={isBlank && "还没有改写结果"} onClick={onApply}>
          应用到编辑区
        </Button>
      </div>
    </section>
  );
}
