import { useEffect, useLayoutEffect, useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import { api } from "../../api/bridge.ts";
import { useRoute } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { rememberWork, useStudioWork } from "../../stores/projects/studioWork.ts";

type Reading = { id: string; isThere: boolean } | { id: string; failure: string };

/** The work that the address or the creator names last, else the first one; read when it is chosen. */
export function useChosenWork(firstId: string | undefined) {
  const routeId = useRoute(({ params }) => params[0]);
  const chosenId = useStudioWork((state) => state.projectId);
  const [reading, setReading] = useState<Reading | null>(null);

  // Before the first paint: another studio may have left another work.
  useLayoutEffect(() => {
    if (routeId) rememberWork(routeId);
  }, [routeId]);

  const projectId = chosenId || routeId || firstId || "";
  const stored = useProjects(({ details }) => details[projectId]);
  const current = reading?.id === projectId ? reading : null;
  const isReading = projectId !== "" && current === null;
  useEffect(() => {
    if (!isReading) return;
    let isWanted = true;
    const take = (answer: Reading) => isWanted && setReading(answer);
    api.projects.get(projectId).then(
      (project) => {
        if (project) useProjects.getState().keepDetail(project);
        take({ id: projectId, isThere: project !== null });
      },
      (error) => take({ id: projectId, failure: messageOf(error) }),
    );
    return () => {
      isWanted = false;
    };
  }, [projectId, isReading]);

  const isThere = current !== null && "isThere" in current && current.isThere;
  return {
    projectId,
    isReading,
    /** Null until it is read, and when there is none. */
    project: (isThere && stored) || null,
    failure: current && "failure" in current ? current.failure : null,
    /** The work already chosen is read again. */
    choose: (id: string) => {
      rememberWork(id);
      // The way back to this page leads to the work that it showed last.
      history.replaceState(null, "", `#/capcut/${id}`);
      setReading(null);
    },
  };
}
