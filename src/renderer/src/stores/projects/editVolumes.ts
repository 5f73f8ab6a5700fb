import type { Project, ProjectKind, Volume } from "../../../../shared/types/project.ts";
import { useProjects } from "./projects.ts";

/** Changes the volumes as they are stored now. Null when what `edit` looks for has gone, or nothing was stored. */
export function editVolumes(
  projectId: string,
  edit: (volumes: Volume[], kind: ProjectKind) => Volume[] | null,
): Promise<Project | null> {
  return useProjects
    .getState()
    .editProject(projectId, (project) => {
      const volumes = edit(project.volumes, project.kind);
      return volumes && { volumes };
    })
    .catch(() => null);
}
