import { useLayoutEffect } from "react";
import { useRoute } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { rememberWork, useStudioWork } from "../../stores/projects/studioWork.ts";
import { useReadProject } from "../../stores/projects/useReadProject.ts";

/** The work that the address or the creator names last, else the first one; read when it is chosen. */
export function useChosenWork(firstId: string | undefined) {
  const routeId = useRoute(({ params }) => params[0]);
  const chosenId = useStudioWork((state) => state.projectId);

  // Before the first paint: another studio may have left another work.
  useLayoutEffect(() => {
    if (routeId) rememberWork(routeId);
  }, [routeId]);

  const projectId = chosenId || routeId || firstId || "";
  const { isReading, project, failure, readAgain } = useReadProject(projectId);
  const newest = useProjects(({ details }) => details[projectId]);
  return {
    projectId,
    isReading,
    /** Null until it is read, and when there is none. */
    project: (project && newest) || null,
    failure,
    /** The work already chosen is read again. */
    choose: (id: string) => {
      rememberWork(id);
      // The way back to this page leads to the work that it showed last.
      history.replaceState(null, "", `#/capcut/${id}`);
      readAgain();
    },
  };
}
