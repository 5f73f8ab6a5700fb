import { CircleCheck, CircleX, Clock, X } from "lucide-react";
import { useShallow } from "zustand/react/shallow";
import { cutText } from "../../../../shared/text.ts";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { type TrackedPipeline, usePipelines } from "../../stores/pipelines/pipelines.ts";
import {
  isWaiting,
  nameOfRun,
  stateText,
  stateTone,
  targetName,
} from "../../stores/pipelines/runTexts.ts";
import { problemOf } from "../../stores/pipelines/standingFailures.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useSessions } from "../../stores/sessions/sessions.ts";
import { RemedyButton } from "../../studio/RemedyButton.tsx";
import { RunStillAwaited } from "../../studio/StillAwaited.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import { Spinner } from "../../widgets/Spinner.tsx";
import { useFocusBeside } from "../../widgets/useFocusReturn.ts";
import { panelRuns } from "./panelRuns.ts";
import styles from "./RunCards.module.css";

const RESULT_LENGTH = 900;

type OnRetry = (request: PipelineRequest, label: string) => unknown;

/** What the runs started here do for this work, what came of them, and what went wrong. */
export function RunCards({ project, onRetry }: { project: Project; onRetry: OnRetry }) {
  const running = usePipelines((state) => state.running);
  const refresh = useProjects((state) => state.refreshDetail);
  const chatIds = useSessions(
    useShallow(({ sessions }) =>
      sessions.filter((each) => each.projectId === project.id).map(({ id }) => id),
    ),
  );
  const { unfinished, failed, finished } = panelRuns(running, project.id, chatIds);
  const working = unfinished.filter((run) => !isWaiting(run));
  const waiting = unfinished.filter(isWaiting);
  return (
    <>
      {unfinished.length + failed.length > 0 && (
        <div className={styles.current} data-runs>
          {working.map((run) => (
            <GenProgressCard key={run.requestId} p={run} target={targetName(run, project)} />
          ))}
          {failed.map((run) => (
            <FailedRunCard
              key={run.requestId}
              run={run}
              target={targetName(run, project)}
              onRetry={onRetry}
            />
          ))}
          {waiting.map((run) => (
            <WaitingRun key={run.requestId} p={run} target={targetName(run, project)} />
          ))}
        </div>
      )}
      {finished.map((run) => (
        <Card key={run.requestId} className={styles.card}>
          <header>
            <CircleCheck className={styles.done} size={15} aria-hidden />
            <b>{nameOfRun(run)} · 完成</b>
            <Button size="sm" variant="quiet" onClick={() => refresh(project.id)}>
              刷新数据
            </Button>
          </header>
          <RunText target={targetName(run, project)} text={run.result?.message} />
          <Markdown
            className={styles.result}
            text={cutText(run.result?.text ?? "", RESULT_LENGTH)}
            keepLines
          />
        </Card>
      ))}
    </>
  );
}

/** With the volume or chapter first, unless it is named: three may be written one after the other. */
function RunText({ target, text = "" }: { target: string; text?: string }) {
  if (!target && !text) return null;
  const lead = text.includes(target) ? "" : target;
  return (
    <p className={styles.text} title={text}>
      {lead && <b>{lead}</b>}
      {lead && text && "："}
      {text}
    </p>
  );
}

function FailedRunCard({
  run,
  target,
  onRetry,
}: {
  run: TrackedPipeline;
  target: string;
  onRetry: OnRetry;
}) {
  useFocusBeside();
  const dismiss = usePipelines((state) => state.dismiss);
  const { requestId, request, label } = run;
  return (
    <Card className={styles.card} role="alert">
      <header>
        <CircleX className={styles.failed} size={15} aria-hidden />
        <b>
          {nameOfRun(run)} · {stateText(run)}
        </b>
        {request && (
          <Button size="sm" variant="quiet" onClick={() => onRetry(request, label)}>
            重试
          </Button>
        )}
        <IconButton size="sm" icon={<X />} label="知道了" onClick={() => dismiss(requestId)} />
      </header>
      <RunText target={target} text={problemOf(run)} />
      <RemedyButton message={problemOf(run)} />
    </Card>
  );
}

interface UnfinishedRunProps {
  p: TrackedPipeline;
  target: string;
}

/** A run that can't be cancelled keeps its card. */
function cancelRun({ requestId }: TrackedPipeline): void {
  usePipelines
    .getState()
    .cancel(requestId)
    .catch(() => {});
}

function GenProgressCard({ p, target }: UnfinishedRunProps) {
  useFocusBeside();
  const label = nameOfRun(p);
  return (
    <Card className={styles.card}>
      <header>
        <span className={styles.spinner}>
          <Spinner />
        </span>
        <b>{label}</b>
        <Badge tone={stateTone(p)}>
          {stateText(p)} · {p.progress}%
        </Badge>
        <Button size="sm" variant="quiet-danger" onClick={() => cancelRun(p)}>
          取消
        </Button>
      </header>
      <RunText target={target} text={p.detail} />
      <RunStillAwaited run={p} className={styles.text} />
      <ProgressBar value={p.progress} floor={4} label={label} />
    </Card>
  );
}

/** One line: a whole book may be waiting. */
function WaitingRun({ p, target }: UnfinishedRunProps) {
  useFocusBeside();
  const name = [nameOfRun(p), target].filter(Boolean).join(" · ");
  return (
    <div className={styles.waiting}>
      <Clock size={14} aria-hidden />
      <span title={name}>{name}</span>
      <small>{stateText(p)}</small>
      <IconButton size="sm" icon={<X />} label="取消" onClick={() => cancelRun(p)} />
    </div>
  );
}
