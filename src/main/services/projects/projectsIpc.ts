import { handle } from "../../base/handlers.ts";
import { exportProject } from "./exportProject.ts";
import {
  createProject,
  getProject,
  listProjects,
  removeProject,
  updateChapter,
  updateProject,
} from "./projects.ts";

export function registerProjectsIpc(): void {
  handle("projects", {
    list: listProjects,
    get: getProject,
    create: createProject,
    update: updateProject,
    remove: removeProject,
    updateChapter,
    exportProject,
  });
}
