import { PROJECT_MISSING } from "../../../../shared/projectMissing.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { keptByWork } from "../../stores/projects/keptByWork.ts";
import { useProjects } from "../../stores/projects/projects.ts";

interface ReplacedPremise {
  title: string;
  premise: string;
}

/** What stood in a work, by its id, before plans took its place. */
export const useReplacedPremises = keptByWork<ReplacedPremise>();

/** A failure reaches the caller. */
export async function writePremise(projectId: string, premise: string): Promise<Project> {
  let before = "";
  const project = await useProjects.getState().editProject(projectId, (stored) => {
    before = stored.premise;
    return { premise };
  });
  if (!project) throw new Error(PROJECT_MISSING);
  if (before.trim() && before !== premise) {
    const { title } = project;
    // Of several plans in a row, none is worth more than what stood there first.
    useReplacedPremises.setState((works) => ({
      [projectId]: { title, premise: before },
      ...works,
    }));
  }
  return project;
}
