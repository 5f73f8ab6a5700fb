import type {
  Project,
  ProjectEdit,
  ProjectUpdateOptions,
  ReadProject,
} from "../../../shared/types/project.ts";
import { chapterTexts } from "../../../shared/work/chapterTexts.ts";
import { withEdit } from "../../../shared/work/projectEdit.ts";
import { handle } from "../../base/handlers.ts";
import { onQuit } from "../../base/quit.ts";
import { exportProject } from "./exportProject.ts";
import { listProjects, unreadableWorks } from "./projectList.ts";
import { projectsStored } from "./projectMemory.ts";
import {
  changeProject,
  createProject,
  getProjectToEdit,
  keepProjectPicture,
  removeProject,
  saveFields,
  updateChapter,
  updateProject,
} from "./projects.ts";

export function registerProjectsIpc(): void {
  handle("projects", {
    list: listProjects,
    unreadable: unreadableWorks,
    get: getProjectToEdit,
    create: createProject,
    update,
    edit,
    remove: removeProject,
    updateChapter,
    ...chapterTexts(changeProject),
    exportProject,
    keepPicture: keepProjectPicture,
  });
  onQuit(projectsStored);
}

async function update(
  id: string,
  patch: Partial<Project>,
  options?: ProjectUpdateOptions,
): Promise<ReadProject | null> {
  if (!options?.quiet) return updateProject(id, patch);
  return (await saveFields(id, patch, options)) ? null : getProjectToEdit(id);
}

async function edit(id: string, edited: ProjectEdit): Promise<Project | null> {
  let isOutdated = false;
  const project = await changeProject(id, (stored) => {
    const next = withEdit(stored, edited);
    isOutdated = next === null;
    return next ?? stored;
  });
  return isOutdated ? null : project;
}
