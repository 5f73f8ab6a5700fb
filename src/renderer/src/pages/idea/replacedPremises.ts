import { create } from "zustand";
import type { Project } from "../../../../shared/types/project.ts";
import { onProjectRemoved, useProjects } from "../../stores/projects/projects.ts";

interface ReplacedPremise {
  title: string;
  premise: string;
}

/** What stood in a work, by its id, before plans took its place. Outlives the page. */
export const useReplacedPremises = create<Record<string, ReplacedPremise>>(() => ({}));

/** A failure reaches the caller. */
export async function writePremise(projectId: string, premise: string): Promise<Project> {
  let before = "";
  const project = await useProjects.getState().editProject(projectId, (stored) => {
    before = stored.premise;
    return { premise };
  });
  if (!project) throw new Error("作品不存在或已删除");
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

export function forgetPremise(projectId: string): void {
  useReplacedPremises.setState(({ [projectId]: _, ...others }) => others, true);
}

onProjectRemoved(forgetPremise);
