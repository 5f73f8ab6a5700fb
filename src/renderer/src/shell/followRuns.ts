import type { Project } from "../../../shared/types/project.ts";
import { type TrackedPipeline, usePipelines } from "../stores/pipelines/pipelines.ts";
import { nameOfRun, targetBefore } from "../stores/pipelines/runTexts.ts";
import { INCOMPLETE, problemOf, toastKind } from "../stores/pipelines/standingFailures.ts";
import { useProjects } from "../stores/projects/projects.ts";
import { useSessions } from "../stores/sessions/sessions.ts";
import { say } from "../stores/ui/said.ts";
import { useUi } from "../stores/ui/ui.ts";
import { type PageId, useRoute } from "./router.ts";

/** Their own toasts tell how their runs end. */
const TELLING_PAGES: ReadonlySet<PageId> = new Set(["scriptWriter", "comic"]);

/** The one on the screen, when nobody knows: the page was loaded anew while the run was under way. */
function workOf({ projectId, sessionId }: TrackedPipeline): string {
  const session = useSessions.getState().sessions.find(({ id }) => id === sessionId);
  return projectId || session?.projectId || useRoute.getState().params[0] || "";
}

/** The page with the work that it names. The canvas shows no runs: whoever stays there hears of them too. */
function placeNow(): string | null {
  const { page, params } = useRoute.getState();
  return page === "canvas" ? null : `${page}/${params[0] ?? ""}`;
}

/**
 * For the app's root: when a run ends, every page shows what it wrote into the work, and a creator who
 * has left the page where it was started, or can't see it, hears of it. Until the function returned is
 * called.
 */
export function followRuns(): () => void {
  const startedOn = new Map<string, string | null>();

  return usePipelines.subscribe(({ running }, { running: earlier }) => {
    const place = placeNow();
    for (const run of Object.values(running)) {
      const { requestId, sessionId, kind } = run;
      const before = earlier[requestId];
      if (run === before || run.isTold) continue;
      if (!startedOn.has(requestId)) startedOn.set(requestId, place);
      const projectId = workOf(run);
      if (!run.done || !projectId) continue;
      const { details, refreshDetail } = useProjects.getState();
      if (details[projectId]) void refreshDetail(projectId);
      // The last words of a cancelled run come after its end; only what it kept is news.
      const isNews = before?.isCancelled && !run.isCancelled;
      if (before?.done && before.kind === kind && !isNews) continue;
      const home = sessionId ? `chat/${sessionId}` : startedOn.get(requestId);
      const isHere = place !== null && place === home;
      if (isHere) sayEnd(run, details[projectId]);
      else toastEnd(run, details[projectId]);
    }
  });
}

function endOf(run: TrackedPipeline, project: Project | undefined): string {
  const { result, error, isCancelled } = run;
  const words = isCancelled ? "" : (error ?? result?.message ?? "");
  const name = targetBefore(words, run, project) + nameOfRun(run);
  if (isCancelled) return `${name}已取消`;
  if (error) return `${name}失败：${error}`;
  const ending = result?.shortfall ? INCOMPLETE : "完成";
  return `${name}${ending}${words && `：${words}`}`;
}

/** What went wrong is an alert where the run was started, but for the chat. */
function sayEnd(run: TrackedPipeline, project: Project | undefined): void {
  if (TELLING_PAGES.has(useRoute.getState().page)) return;
  if (run.sessionId || (run.kind && !problemOf(run))) say(endOf(run, project));
}

function toastEnd(run: TrackedPipeline, project: Project | undefined): void {
  const { requestId, kind, error, isCancelled } = run;
  // A chat's runs are told in the chat.
  if (!kind || isCancelled) return;
  const text = `${project ? `《${project.title}》` : ""}${endOf(run, project)}`;
  useUi.getState().toast(text, error ? "error" : toastKind(run));
  if (error) return;
  usePipelines.setState(({ running }) => ({
    running: { ...running, [requestId]: { ...run, isTold: true } },
  }));
}
