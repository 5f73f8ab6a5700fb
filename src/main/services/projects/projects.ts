import { join } from "node:path";
import { withNewCast } from "../../../shared/cast.ts";
import { withChapter } from "../../../shared/chapterTexts.ts";
import { withPatch } from "../../../shared/keptTexts.ts";
import { applyPatch } from "../../../shared/patch.ts";
import { workPictureIn } from "../../../shared/pictureAddresses.ts";
import { PROJECT_MISSING } from "../../../shared/projectMissing.ts";
import type { Artifact, Chapter, Project, ProjectInit } from "../../../shared/types/project.ts";
import { getProjectsDir } from "../../base/dataFolder.ts";
import { keepWorkPicture, removeWorkPictures } from "../../base/pictures.ts";
import { runState } from "../../base/runState.ts";
import { newProject } from "./newProject.ts";
import { readProject, storeProject } from "./projectMemory.ts";

const ARTIFACTS_KEPT = 200;

/** The last time that was given to a change. */
const state = runState(() => ({ lastChange: 0 }));

export function getProjectSync(id: string): Project | null {
  const path = projectPath(id);
  return path ? readProject(path) : null;
}

export async function getProject(id: string): Promise<Project | null> {
  return getProjectSync(id);
}

export async function createProject(init: ProjectInit): Promise<Project> {
  const project = newProject(init);
  await storeProject(pathOf(project.id), project);
  return project;
}

/**
 * The one way in which a stored project changes: `change` gets its newest state and answers the next
 * one, in records of its own where something differs. Whoever reads afterwards sees the new state at
 * once; the promise settles when the disk has it. A `change` that answers what it got changes nothing.
 */
export async function changeProject(
  id: string,
  change: (project: Project) => Project,
): Promise<Project> {
  const project = existingProject(id);
  const made = change(project);
  const changed = made.characters === project.characters ? made : withNewCast(made);
  const next =
    changed === project
      ? project
      : { ...changed, id: project.id, updatedAt: nextTime(project.updatedAt) };
  await storeProject(pathOf(id), next);
  return next;
}

/** Each field of the patch replaces the stored one whole, lists included. */
export async function updateProject(id: string, patch: Partial<Project>): Promise<Project> {
  return changeProject(id, (project) => applyPatch(project, patch));
}

/** A change by hand: new text brings its own word count. */
export async function updateChapter(
  projectId: string,
  chapterId: string,
  patch: Partial<Chapter>,
): Promise<Project> {
  return changeProject(projectId, (project) =>
    withChapter(project, chapterId, (chapter) => withPatch(chapter, patch)),
  );
}

export async function appendArtifact(projectId: string, artifact: Artifact): Promise<void> {
  if (!getProjectSync(projectId)) return;
  await changeProject(projectId, (project) => ({
    ...project,
    artifacts: [...project.artifacts, artifact].slice(-ARTIFACTS_KEPT),
  }));
}

export async function removeProject(id: string): Promise<void> {
  const path = projectPath(id);
  if (!path) return;
  await storeProject(path, null);
  // What another program holds only takes up room.
  await removeWorkPictures(id).catch((error) => console.error("[projects] 图片没有删除", error));
}

/** They go with their work, not with their cards, which may come back. */
export async function keepProjectPicture(
  address: string,
  part: string,
  isLast: boolean,
): Promise<void> {
  existingProject(workPictureIn(address)?.projectId ?? "");
  await keepWorkPicture(address, part, isLast);
}

export function existingProject(id: string): Project {
  const project = getProjectSync(id);
  if (!project) throw new Error(PROJECT_MISSING);
  return project;
}

/** An id is a file's name, never a way to another folder: null for one that names no project. */
function projectPath(id: string): string | null {
  const namesFile = typeof id === "string" && id !== "" && !/[/\\]/.test(id);
  return namesFile ? join(getProjectsDir(), `${id}.json`) : null;
}

function pathOf(id: string): string {
  const path = projectPath(id);
  if (!path) throw new Error(PROJECT_MISSING);
  return path;
}

/** Never the same twice: the time names the project's state. */
function nextTime(before: string): string {
  const memory = state();
  memory.lastChange = Math.max(Date.now(), memory.lastChange + 1);
  return new Date(Math.max(memory.lastChange, Date.parse(before) + 1 || 0)).toISOString();
}
