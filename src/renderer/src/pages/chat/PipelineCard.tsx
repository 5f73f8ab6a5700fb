/*
 * Shows one pipeline run within the conversation, from its progress to its result, and lets it be
 * cancelled while it is going on. What it shows comes from the run it is given; the store is used
 * only for cancelling. State text, tone and problem are derived from the run by shared functions,
 * so mark, badge and progress bar agree.
 */
import { CircleCheck, CircleX } from "lucide-react";
import { memo } from "react";
import { type TrackedPipeline, usePipelines } from "../../stores/pipelines/pipelines.ts";
import { stateText, stateTone } from "../../stores/pipelines/runTexts.ts";
import { problemOf } from "../../stores/pipelines/standingFailures.ts";
import { RemedyButton } from "../../studio/RemedyButton.tsx";
import { RunStillAwaited } from "../../studio/StillAwaited.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import { Spinner } from "../../widgets/Spinner.tsx";
import styles from "./PipelineCard.module.css";

export const PipelineCard = memo(function PipelineCard({ run }: { run: TrackedPipeline }) {
  const cancel = usePipelines((state) => state.cancel);
  const { label, progress, detail, result, done } = run;
  const tone = stateTone(run);
  // Seen only once the run is done, since a spinner takes its place before. Each tone but "danger"
  // gets the check mark.
  const Mark = tone === "danger" ? CircleX : CircleCheck;
  // False while the run goes on, so a message that is already there waits for the end. A detail
  // equal to the outcome is left out below, or the same sentence would stand there twice.
  const outcome = done && result?.message;
  return (
    <Card className={styles.card}>
      <header>
        <span className={styles.mark} data-tone={tone}>
          {done ? <Mark size={16} /> : <Spinner />}
        </span>
        <b>{label}</b>
        <Badge tone={tone}>{stateText(run)}</Badge>
        <RemedyButton message={problemOf(run)} />
      </header>
      <div className={styles.progress}>
        <ProgressBar value={progress} floor={4} label={label} tone={tone} />
        <span>{progress}%</span>
      </div>
      {detail && detail !== outcome && <p className={styles.detail}>{detail}</p>}
      <RunStillAwaited run={run} className={styles.detail} />
      {outcome && <p className={styles.result}>{outcome}</p>}
      {!done && (
        <Button
          className={styles.cancel}
          size="sm"
          variant="quiet-danger"
          // A run that can't be cancelled goes on.
          onClick={() => cancel(run.requestId).catch(() => {})}
        >
          取消
        </Button>
      )}
    </Card>
  );
});
