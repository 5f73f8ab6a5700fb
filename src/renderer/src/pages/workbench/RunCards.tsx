import { CircleCheck, CircleX, X } from "lucide-react";
import { cutText } from "../../../../shared/text.ts";
import { type TrackedPipeline, usePipelines } from "../../stores/pipelines/pipelines.ts";
import { STAGE_TEXT } from "../../stores/pipelines/stageLabels.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import { Spinner } from "../../widgets/Spinner.tsx";
import { labelOf } from "../../widgets/tone.ts";
import { panelRuns } from "./panelRuns.ts";
import styles from "./RunCards.module.css";

const RESULT_LENGTH = 900;
const NO_LABEL = "流水线";

/** What the runs started here do for this work, what came of them, and what went wrong. */
export function RunCards({ projectId }: { projectId: string }) {
  const running = usePipelines((state) => state.running);
  const refresh = useProjects((state) => state.refreshDetail);
  const { unfinished, failed, finished } = panelRuns(running, projectId);
  return (
    <>
      {unfinished.length + failed.length > 0 && (
        <div className={styles.current}>
          {failed.map((run) => (
            <FailedRunCard key={run.requestId} run={run} />
          ))}
          {unfinished.map((run) => (
            <GenProgressCard key={run.requestId} p={run} />
          ))}
        </div>
      )}
      {finished.map(({ requestId, label, result }) => (
        <Card key={requestId} className={styles.card}>
          <header>
            <CircleCheck className={styles.done} size={15} aria-hidden />
            <b>{label || NO_LABEL} · 完成</b>
            <Button size="sm" variant="quiet" onClick={() => refresh(projectId)}>
              刷新数据
            </Button>
          </header>
          {result?.message && <p className={styles.message}>{result.message}</p>}
          <Markdown
            className={styles.result}
            text={cutText(result?.text ?? "", RESULT_LENGTH)}
            keepLines
          />
        </Card>
      ))}
    </>
  );
}

function FailedRunCard({ run: { requestId, label, error } }: { run: TrackedPipeline }) {
  const dismiss = usePipelines((state) => state.clearFinished);
  return (
    <Card className={styles.card} role="alert">
      <header>
        <CircleX className={styles.failed} size={15} aria-hidden />
        <b>{label || NO_LABEL} · 失败</b>
        <IconButton size="sm" icon={<X />} label="知道了" onClick={() => dismiss(requestId)} />
      </header>
      <p className={styles.error}>{error}</p>
    </Card>
  );
}

export function GenProgressCard({ p }: { p: TrackedPipeline }) {
  const cancel = usePipelines((state) => state.cancel);
  const label = p.label || NO_LABEL;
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
