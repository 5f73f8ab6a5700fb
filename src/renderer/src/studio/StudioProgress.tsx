import { RotateCw } from "lucide-react";
import { messageOf } from "../../../shared/messageOf.ts";
import { type TrackedPipeline, usePipelines } from "../stores/pipelines/pipelines.ts";
import { isWaiting, stateText, stateTone } from "../stores/pipelines/runTexts.ts";
import { useToast } from "../stores/ui/ui.ts";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { classNames } from "../widgets/classNames.ts";
import { ProgressBar } from "../widgets/ProgressBar.tsx";
import { ToneDot } from "../widgets/ToneDot.tsx";
import { RemedyButton } from "./RemedyButton.tsx";
import { RunStillAwaited } from "./StillAwaited.tsx";
import styles from "./StudioProgress.module.css";

interface StudioProgressProps {
  run: TrackedPipeline;
  label: string;
  /** Offered when there is an error. */
  onRetry?: () => void;
}

/** One run, as the page that started it follows it. */
export function StudioProgress({ run, label, onRetry }: StudioProgressProps) {
  const { requestId, progress, detail, done, result } = run;
  const toast = useToast();
  // With what the run did bring.
  const error = run.error ?? (result?.shortfall && result.message);
  const tone = stateTone(run);

  function cancel() {
    const { cancel } = usePipelines.getState();
    cancel(requestId).catch((failure) => toast(messageOf(failure, "取消失败"), "error"));
  }

  return (
    <div className={styles.run} data-tone={tone}>
      <header>
        <span className={classNames(styles.dot, !done && styles.pulse)}>
          <ToneDot tone={tone} />
        </span>
        <b>{label}</b>
        <Badge tone={tone}>{stateText(run)}</Badge>
        <span className={styles.percent}>{!isWaiting(run) && `${progress}%`}</span>
        {!done && (
          <Button size="sm" variant="quiet-danger" onClick={cancel}>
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
      <ProgressBar value={error ? 100 : progress} floor={4} tone={tone} label={label} />
      {detail && detail !== error && <p className={styles.detail}>{detail}</p>}
      <RunStillAwaited run={run} className={styles.detail} />
      {error && <p className={styles.error}>{error}</p>}
    </div>
  );
}
