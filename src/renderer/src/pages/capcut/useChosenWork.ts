import { useEffect, useState } from "react";
import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useRoute } from "../../shell/router.ts";
import { onProjectRemoved } from "../../stores/projects/projects.ts";

type Reading = { id: string; project: Project | null } | { id: string; failure: string };

/** Outlives the page: who comes back from the settings goes on with the same work. */
const useChoice = create(() => ({ chosenId: "" }));
const choose = (chosenId: string) => useChoice.setState({ chosenId });

onProjectRemoved((projectId) => {
  if (useChoice.getState().chosenId === projectId) choose("");
});

/** The work that the address or the creator names last, else the first one; read when it is chosen. */
export function useChosenWork(firstId: string | undefined) {
  const routeId = useRoute(({ params }) => params[0]);
  const { chosenId } = useChoice();
  const [reading, setReading] = useState<Reading | null>(null);

  useEffect(() => {
    if (routeId) choose(routeId);
  }, [routeId]);

  const projectId = chosenId || routeId || firstId || "";
  const current = reading?.id === projectId ? reading : null;
  const isReading = projectId !== "" && current === null;
  useEffect(() => {
    if (!isReading) return;
    let isWanted = true;
    const take = (answer: Reading) => isWanted && setReading(answer);
    api.projects.get(projectId).then(
      (project) => take({ id: projectId, project }),
      (error) => take({ id: projectId, failure: messageOf(error) }),
    );
    return () => {
      isWanted = false;
    };
  }, [projectId, isReading]);

  return {
    projectId,
    isReading,
    /** Null until it is read, and when there is none. */
    project: current && "project" in current ? current.project : null,
    failure: current && "failure" in current ? current.failure : null,
    /** The work already chosen is read again. */
    choose: (id: string) => {
      choose(id);
      setReading(null);
    },
  };
}
