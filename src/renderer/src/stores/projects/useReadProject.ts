import { useEffect, useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useProjects } from "./projects.ts";

interface Reading {
  id: string;
  project: Project | null;
  failure: string | null;
}

/** Reads a work as it is stored when it is named; an empty id names none. */
export function useReadProject(projectId: string) {
  const [reading, setReading] = useState<Reading | null>(null);
  const current = reading?.id === projectId ? reading : null;
  const isReading = projectId !== "" && current === null;

  useEffect(() => {
    if (!isReading) return;
    let isWanted = true;
    const take = (answer: Omit<Reading, "id">) => {
      if (!isWanted) return;
      if (answer.project) useProjects.getState().keepDetail(answer.project);
      setReading({ id: projectId, ...answer });
    };
    api.projects.get(projectId).then(
      (project) => take({ project, failure: null }),
      (error) => take({ project: null, failure: messageOf(error) }),
    );
    return () => {
      isWanted = false;
    };
  }, [projectId, isReading]);

  return {
    isReading,
    /** Null until it is read, and when there is none. */
    project: current?.project ?? null,
    failure: current?.failure ?? null,
    readAgain: () => setReading(null),
  };
}
