import { PROJECT_KIND_META } from "../../shared/kinds.ts";
import { messageOf } from "../../shared/messageOf.ts";
import type {
  PipelineEvent,
  PipelineKind,
  PipelineRequest,
  PipelineResult,
} from "../../shared/types/pipeline.ts";
import type { Project } from "../../shared/types/project.ts";
import { DiskRefusal } from "../base/files.ts";
import { onQuit } from "../base/quit.ts";
import { runState } from "../base/runState.ts";
import { secretsOpened } from "../base/secrets.ts";
import { getProjectSync } from "../services/projects/projects.ts";
import { BusinessException, CancelledError } from "./errors.ts";
import { findRunFunction } from "./pipelines/runFunctions.ts";
import { projectsFree, withProjectLock } from "./projectLock.ts";
import { supportsKind } from "./prompts/dispatcher.ts";
import { uid } from "./records.ts";
import { fail } from "./results.ts";
import type { Send } from "./run.ts";

const CANCELLED = "流水线已取消。";

/** The abort handles of the runs that wait or work, by request id. */
const state = runState(() => ({ controllers: new Map<string, AbortController>() }));

type Emit = (event: PipelineEvent) => void;

export interface RunOptions {
  requestId?: string;
  sessionId?: string;
  /** Looks at the request again when its turn comes: runs before it may have changed the project. */
  revise?: (req: PipelineRequest, project: Project) => PipelineRequest;
}

/** Runs one request when its project is free. Never fails: every failure becomes a result. */
export async function runPipeline(
  req: PipelineRequest,
  emit: Emit,
  signal?: AbortSignal,
  { requestId = uid("req_"), sessionId = "", revise }: RunOptions = {},
): Promise<PipelineResult> {
  const { controllers } = state();
  const handle = new AbortController();
  controllers.set(requestId, handle);
  const abort = () => handle.abort(new CancelledError());
  if (signal?.aborted) abort();
  else signal?.addEventListener("abort", abort);

  let reached = 0;
  const report: Send = (stage, progress, label, extras = {}) => {
    // The bar never goes back, whatever is asked for again.
    reached = Math.max(reached, clampProgress(progress));
    emit({ sessionId, requestId, stage, progress: reached, label, ...extras });
  };
  const send: Send = (...step) => {
    if (!handle.signal.aborted) report(...step);
  };

  const asked = projectNow(req.projectId);
  return withProjectLock(req.projectId, async () => {
    try {
      const result = await work(req, asked, send, handle.signal, revise);
      // A cancelled run tells of the part that is made.
      if (!result.shortfall) handle.signal.throwIfAborted();
      report("done", 100, result.message, { level: result.ok ? "info" : "warn", result });
      return result;
    } catch (error) {
      // After an abort every failure is its consequence, but for what the disk doesn't take.
      const cancelled = handle.signal.aborted && !(error instanceof DiskRefusal);
      const message = cancelled ? CANCELLED : messageOf(error);
      const result = fail(req.kind, message);
      report("error", 100, cancelled ? "已取消" : "执行失败", {
        detail: message,
        level: cancelled ? "warn" : "error",
        result,
      });
      return result;
    } finally {
      signal?.removeEventListener("abort", abort);
      controllers.delete(requestId);
    }
  });
}

/** Null also for one that can't be read: when its turn comes, the run says why. */
function projectNow(id: string): Project | null {
  try {
    return getProjectSync(id);
  } catch {
    return null;
  }
}

/** True when a run with this id was waiting or working; its last event follows by itself. */
export function cancelPipeline(requestId: string): boolean {
  const handle = state().controllers.get(requestId);
  handle?.abort(new CancelledError());
  return handle !== undefined;
}

/** What the runs have made by then is the creator's, also when the program ends before they do. */
export function keepRunsOnQuit(): void {
  onQuit(async () => {
    for (const requestId of state().controllers.keys()) cancelPipeline(requestId);
    await projectsFree();
  });
}

async function work(
  req: PipelineRequest,
  asked: Project | null,
  send: Send,
  signal: AbortSignal,
  revise: RunOptions["revise"],
): Promise<PipelineResult> {
  signal.throwIfAborted();
  send("planning", 2, `启动流水线：${req.kind}`);
  await secretsOpened(signal);
  const project = getProjectSync(req.projectId);
  if (!project) {
    throw new BusinessException(`项目不存在（id=${req.projectId}），请刷新作品列表后重试。`);
  }
  requireGenreSupport(project, req.kind);
  const run = findRunFunction(req.kind);
  if (!run) throw new BusinessException(`未知流水线类型：${req.kind}`);
  return run(revise?.(req, project) ?? req, project, send, signal, asked);
}

function requireGenreSupport(project: Project, kind: PipelineKind): void {
  // The review writes its own prompts and serves every genre.
  if (kind === "chapter-review" || supportsKind(project.kind, kind)) return;
  throw new BusinessException(
    `${PROJECT_KIND_META[project.kind].label}体裁不支持「${kind}」流水线。`,
  );
}

export function clampProgress(progress: number): number {
  return Math.min(100, Math.max(0, Math.round(progress)));
}
