import { chapterTexts } from "../../../shared/chapterTexts.ts";
import type { Project, ProjectUpdateOptions } from "../../../shared/types/project.ts";
import { handle } from "../../base/handlers.ts";
import { onQuit } from "../../base/quit.ts";
import { exportProject } from "./exportProject.ts";
import { listProjects } from "./projectList.ts";
import { projectsStored } from "./projectMemory.ts";
import {
  changeProject,
  createProject,
  existingProject,
  getProject,
  removeProject,
  updateChapter,
  updateProject,
} from "./projects.ts";

export function registerProjectsIpc(): void {
  handle("projects", {
    list: listProjects,
    get: getProject,
    create: createProject,
    update,
    remove: removeProject,
    updateChapter,
    ...chapterTexts(changeProject),
    exportProject,
  });
  onQuit(projectsStored);
}

async function update(
  id: string,
  patch: Partial<Project>,
  options?: ProjectUpdateOptions,
): Promise<Project | null> {
  // Nothing may wait between this look and the change.
  const isOutdated =
    options && "readAt" in options && existingProject(id).updatedAt !== options.readAt;
  if (isOutdated) return null;
  const project = await updateProject(id, patch);
  return options && "quiet" in options ? null : project;
}
