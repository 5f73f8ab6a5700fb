import type { Project } from "../../shared/types/project.ts";
import { existingProject, updateProject } from "../services/projects/projects.ts";

/**
 * Lays a run's own change over the project as it is now: while the model was working, the creator
 * went on typing. `change` gets the fresh project and answers with a patch and whatever else the
 * caller wants to know. Nothing may wait between the read and the write.
 */
export async function writeToProject<C extends { patch: Partial<Project> }>(
  projectId: string,
  change: (fresh: Project) => C,
): Promise<C> {
  const made = change(existingProject(projectId));
  await updateProject(projectId, made.patch);
  return made;
}
