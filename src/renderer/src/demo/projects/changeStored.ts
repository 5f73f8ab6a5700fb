import type { Project } from "../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { db } from "../frame/db.ts";

/** The one way in which an operation changes a stored project. It keeps its place in the list. */
export function changeStored(id: string, change: (project: Project) => Project): Project {
  const { projects } = db;
  const place = projects.findIndex((project) => project.id === id);
  const project = projects[place];
  if (!project) throw new Error(PROJECT_MISSING);
  const changed = { ...change(project), updatedAt: nextTime(project.updatedAt) };
  db.projects = projects.with(place, changed);
  return changed;
}

/** Never the same twice: the time names the project's state. */
export function nextTime(before: string): string {
  return new Date(Math.max(Date.now(), Date.parse(before) + 1 || 0)).toISOString();
}
