import { RotateCw } from "lucide-react";
import type { PipelineKind, PipelineLevel, PipelineStage } from "../../../shared/types/pipeline.ts";
import { isWaiting, stageText as stageTextOf } from "../stores/pipelines/runTexts.ts";
import { INCOMPLETE } from "../stores/pipelines/standingFailures.ts";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { classNames } from "../widgets/classNames.ts";
import { ProgressBar } from "../widgets/ProgressBar.tsx";
import { ToneDot } from "../widgets/ToneDot.tsx";
import { RemedyButton } from "./RemedyButton.tsx";
import { RunStillAwaited } from "./StillAwaited.tsx";
import styles from "./StudioProgress.module.css";

/** One pipeline run, as the page that started it follows it. */
export interface StudioRunState {
  requestId: string;
  kind: PipelineKind;
  stage: PipelineStage;
  /** 0 to 100. */
  progress: number;
  label: string;
  detail?: string;
  level?: PipelineLevel;
  done: boolean;
  /** Set when the run failed or was cancelled, or brought less than it was asked for. */
  error?: string;
}

interface StudioProgressProps {
  state: StudioRunState;
  onCancel?: () => void;
  /** Offered when there is an error. */
  onRetry?: () => void;
}

export function StudioProgress({ state, onCancel, onRetry }: StudioProgressProps) {
  const { stage, label, detail, done, error } = state;
  const percent = Math.min(100, Math.max(0, Math.round(state.progress || 0)));
  const stageText = error && stage === "done" ? INCOMPLETE : stageTextOf(state);
  const tone = error ? "danger" : stage === "done" ? "success" : "primary";
  return (
    <div className={styles.run} data-tone={tone}>
      <header>
        <span className={classNames(styles.dot, !done && styles.pulse)}>
          <ToneDot tone={tone} />
        </span>
        <b>{label || stageText}</b>
        <Badge>{stageText}</Badge>
        <span className={styles.percent}>{!isWaiting(state) && `${percent}%`}</span>
        {!done && onCancel && (
          <Button size="sm" variant="quiet-danger" onClick={onCancel}>
            取消
          </Button>
        )}
        <RemedyButton message={error} />
        {error && onRetry && (
          <Button size="sm" icon={<RotateCw />} onClick={onRetry}>
            重试
          </Button>
        )}
      </header>
      <ProgressBar value={error ? 100 : percent} floor={4} tone={tone} label={label || stageText} />
      {detail && detail !== error && <p className={styles.detail}>{detail}</p>}
      <RunStillAwaited run={state} className={styles.detail} />
      {error && <p className={styles.error}>{error}</p>}
    </div>
  );
}
