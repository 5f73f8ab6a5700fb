import { CircleCheck } from "lucide-react";
import { cutText } from "../../../../shared/text.ts";
import { type TrackedPipeline, usePipelines } from "../../stores/pipelines/pipelines.ts";
import { STAGE_TEXT } from "../../stores/pipelines/stageLabels.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import { Spinner } from "../../widgets/Spinner.tsx";
import { labelOf } from "../../widgets/tone.ts";
import styles from "./RunCards.module.css";

const RUNS_SHOWN = 4;
const RESULTS_SHOWN = 2;
const RESULT_LENGTH = 900;

/** What the newest runs do and what came of them, whoever started them. */
export function RunCards({ projectId }: { projectId: string }) {
  const running = usePipelines((state) => state.running);
  const refresh = useProjects((state) => state.refreshDetail);
  const latest = Object.values(running).slice(-RUNS_SHOWN);
  const unfinished = latest.filter(({ done }) => !done);
  return (
    <>
      {unfinished.length > 0 && (
        <div className={styles.running}>
          {unfinished.map((run) => (
            <GenProgressCard key={run.requestId} p={run} />
          ))}
        </div>
      )}
      {latest
        .filter(({ done, result }) => done && result?.ok)
        .slice(-RESULTS_SHOWN)
        .map(({ requestId, label, result }) => (
          <Card key={requestId} className={styles.card}>
            <header>
              <CircleCheck className={styles.done} size={15} aria-hidden />
              <b>{label} · 完成</b>
              <Button size="sm" variant="quiet" onClick={() => refresh(projectId)}>
                刷新数据
              </Button>
            </header>
            <Markdown className={styles.result} text={cutText(result?.text ?? "", RESULT_LENGTH)} />
          </Card>
        ))}
    </>
  );
}

export function GenProgressCard({ p }: { p: TrackedPipeline }) {
  const cancel = usePipelines((state) => state.cancel);
  const label = p.label || "流水线";
  return (
    <Card className={styles.card}>
      <header>
        <span className={styles.spinner}>
          <Spinner />
        </span>
        <b>{label}</b>
        <Badge tone="gold">
          {labelOf(STAGE_TEXT, p.stage)} · {p.progress}%
        </Badge>
        <Button
          size="sm"
          variant="quiet-danger"
          // A run that can't be cancelled keeps its card.
          onClick={() => cancel(p.requestId).catch(() => {})}
        >
          取消
        </Button>
      </header>
      <ProgressBar value={p.progress} floor={4} label={label} />
      {p.detail && <p className={styles.detail}>{p.detail}</p>}
    </Card>
  );
}
