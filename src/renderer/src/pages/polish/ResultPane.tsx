import { Replace, RotateCw, WandSparkles } from "lucide-react";
import { useState } from "react";
import { useProjects } from "../../stores/projects/projects.ts";
import { isKept, type ReplacedText, takeBackText } from "../../stores/projects/putIntoChapter.ts";
import { useWritableWorks } from "../../stores/projects/writableWorks.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { useOneChange } from "../../stores/ui/useOneChange.ts";
import { CopyButton } from "../../studio/CopyButton.tsx";
import { CutOffNote } from "../../studio/CutOffNote.tsx";
import { FieldWayBack } from "../../studio/FieldWayBack.tsx";
import { ReplyAwaited } from "../../studio/ReplyAwaited.tsx";
import { RunBadge } from "../../studio/RunBadge.tsx";
import { StudioError } from "../../studio/StudioError.tsx";
import { StudioPane } from "../../studio/StudioPanes.tsx";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { countWords } from "../../text/format.ts";
import { Button } from "../../widgets/Button.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { TextArea } from "../../widgets/TextField.tsx";
import { useFollowText } from "../../widgets/useFollowEnd.ts";
import { WayBackLine } from "../../widgets/WayBackLine.tsx";
import { changePercent } from "./changePercent.ts";
import styles from "./PolishText.module.css";
import { PutBackDialog } from "./PutBackDialog.tsx";
import { editResult, typedPolish, usePolishWork, wayBackToResult } from "./polishWork.ts";

const STATUS_TEXT = {
  idle: "等待润色",
  running: "润色中",
  done: "已润色",
  error: "润色失败",
};

interface ResultPaneProps {
  prompt: SessionPromptHandle;
  onPolish: () => void;
}

export function ResultPane({ prompt, onPolish }: ResultPaneProps) {
  const { status, isRunning, error, sessionId } = prompt;
  const work = usePolishWork();
  const { result } = work;
  const works = useWritableWorks();
  const [isPuttingBack, setPuttingBack] = useState(false);
  const toast = useToast();
  const text = isRunning ? prompt.text : result.text;
  const field = useFollowText<HTMLTextAreaElement>(isRunning ? text : null);

  function openPutBack() {
    if (result.text.trim()) setPuttingBack(true);
    else toast("还没有润色结果可替换", "error");
  }

  return (
    <StudioPane
      title="润色结果"
      aside={<RunBadge status={status} texts={STATUS_TEXT} />}
      actions={
        <>
          <Button
            size="sm"
            variant="quiet"
            icon={<RotateCw />}
            disabled={isRunning || !result.text}
            onClick={onPolish}
          >
            重新润色
          </Button>
          <CopyButton key={sessionId} text={text} done="润色结果已复制" />
        </>
      }
      foot={
        <>
          <CountLine text={text} isRunning={isRunning} />
          <Button
            icon={<Replace />}
            disabled={isRunning}
            missing={!result.text.trim() && "还没有润色结果可替换"}
            onClick={openPutBack}
          >
            替换回作品章节
          </Button>
        </>
      }
    >
      <ReplacedNotice />
      {error && <StudioError message={error} onRetry={onPolish} />}
      {!isRunning && <FieldWayBack {...wayBackToResult(work)} />}
      {!isRunning && result.text && result.cutOff && <CutOffNote />}
      {text ? (
        <TextArea
          ref={field}
          savedBy={typedPolish}
          className={styles.text}
          aria-label="润色结果"
          spellCheck={false}
          placeholder="润色后的正文…"
          readOnly={isRunning}
          value={text}
          onChange={editResult}
        />
      ) : isRunning ? (
        <ReplyAwaited label="正在逐段润色，保持原意与情节…" groups={[[96, 88, 72]]} />
      ) : (
        !error && (
          <EmptyState
            icon={<WandSparkles size={24} />}
            title="润色结果会出现在这里"
            desc="左侧粘贴原文、勾选侧重点，点「开始润色」。结果可继续手动修改，再一键替换回作品章节。"
          />
        )
      )}
      {isPuttingBack && (
        <PutBackDialog result={result} works={works} onClose={() => setPuttingBack(false)} />
      )}
    </StudioPane>
  );
}

/** How long the result is, and how much it gained or lost. */
function CountLine({ text, isRunning }: { text: string; isRunning: boolean }) {
  const sourceCount = usePolishWork(({ source }) => countWords(source));
  const count = countWords(text);
  const change = count - sourceCount;
  return (
    <span className={styles.count}>
      {count.toLocaleString("zh-CN")} 字
      {!isRunning && text && (
        <span data-tone={change > 0 ? "success" : change < 0 ? "info" : "neutral"}>
          {change === 0 ? " · 字数持平" : ` · ${change > 0 ? "+" : ""}${change}`}
          {sourceCount > 0 &&
            `（${change < 0 ? "减少" : "增加"} ${changePercent(sourceCount, count)}%）`}
        </span>
      )}
    </span>
  );
}

function ReplacedNotice() {
  const { replaced } = usePolishWork();
  // It may have been taken back, or given up, beside the chapter itself.
  const isThere = useProjects(({ details }) => replaced !== null && isKept(details, replaced));
  const change = useOneChange();
  const toast = useToast();
  if (!replaced || !isThere) return null;
  const forget = () => usePolishWork.setState({ replaced: null });

  async function takeBack(text: ReplacedText) {
    await takeBackText(text);
    toast("已换回原来的正文", "success");
    forget();
  }

  return (
    <WayBackLine onTakeBack={() => change(() => takeBack(replaced))} onDismiss={forget}>
      {replaced.where}换过正文，换下的那一份还留着。
    </WayBackLine>
  );
}
