import type { Project } from "../../../shared/types/project.ts";
import { type TrackedPipeline, usePipelines } from "../stores/pipelines/pipelines.ts";
import { targetName } from "../stores/pipelines/runTexts.ts";
import { INCOMPLETE, toastKind } from "../stores/pipelines/standingFailures.ts";
import { useProjects } from "../stores/projects/projects.ts";
import { useSessions } from "../stores/sessions/sessions.ts";
import { useUi } from "../stores/ui/ui.ts";
import { useRoute } from "./router.ts";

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
 * has left the page where it was started hears of it. Until the function returned is called.
 */
export function followRuns(): () => void {
  const startedOn = new Map<string, string | null>();

  return usePipelines.subscribe(({ running }, { running: earlier }) => {
    const place = placeNow();
    for (const run of Object.values(running)) {
      const { requestId } = run;
      if (run === earlier[requestId] || run.isTold) continue;
      if (!startedOn.has(requestId)) startedOn.set(requestId, place);
      const projectId = workOf(run);
      if (!run.done || !projectId) continue;
      const { details, refreshDetail } = useProjects.getState();
      if (details[projectId]) void refreshDetail(projectId);
      if (place === null || startedOn.get(requestId) !== place) tellEnd(run, details[projectId]);
    }
  });
}

function tellEnd(run: TrackedPipeline, project: Project | undefined): void {
  const { requestId, kind, label, result, error, isCancelled } = run;
  // A chat's runs are told in the chat.
  if (!kind || isCancelled) return;
  const target = targetName(run, project);
  const name = `${project ? `《${project.title}》` : ""}${target && `「${target}」`}${label}`;
  const { toast } = useUi.getState();
  if (error) {
    toast(`${name}失败：${error}`, "error");
    return;
  }
  const ending = result?.shortfall ? INCOMPLETE : "完成";
  toast(`${name}${ending}${result?.message ? `：${result.message}` : ""}`, toastKind(run));
  usePipelines.setState(({ running }) => ({
    running: { ...running, [requestId]: { ...run, isTold: true } },
  }));
}
