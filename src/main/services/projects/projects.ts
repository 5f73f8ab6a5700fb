import { join } from "node:path";
import { timeIn } from "../../../shared/newestFirst.ts";
import { applyPatch } from "../../../shared/patch.ts";
import { workPictureAddress, workPictureIn } from "../../../shared/pictureAddresses.ts";
import type {
  Artifact,
  Chapter,
  Project,
  ProjectInit,
  ProjectUpdateOptions,
  ReadProject,
} from "../../../shared/types/project.ts";
import { withChangedCast } from "../../../shared/work/cast.ts";
import { withChapter } from "../../../shared/work/chapterTexts.ts";
import { withPatch } from "../../../shared/work/keptTexts.ts";
import { PROJECT_MISSING } from "../../../shared/work/projectMissing.ts";
import { getProjectsDir } from "../../base/dataFolder.ts";
import { hasWorkPictures, keepWorkPicture, removeWorkPictures } from "../../base/pictures.ts";
import { runState } from "../../base/runState.ts";
import { newProject } from "./newProject.ts";
import { isInAnyWork } from "./projectList.ts";
import { changeStored, readProject, replacedTimes, storeProject } from "./projectMemory.ts";

const MOST_ARTIFACTS = 200;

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
 * one, in records of its own where something differs; it may be called again when another program has
 * written the file. Whoever reads afterwards sees the new state at once; the promise settles when the disk
 * has it. A `change` that answers what it got changes nothing.
 */
export async function changeProject(
  id: string,
  change: (project: Project) => Project,
): Promise<Project> {
  const stored = await changeStored(pathOf(id), (project) => {
    const existing = there(project);
    const made = change(existing);
    const { characters } = existing;
    const changed = made.characters === characters ? made : withChangedCast(made, characters);
    if (changed === existing) return existing;
    return { ...changed, id: existing.id, updatedAt: nextTime(existing.updatedAt) };
  });
  return there(stored);
}

/** The work for a page, which saves whole fields of it. */
export async function getProjectToEdit(id: string): Promise<ReadProject | null> {
  const project = getProjectSync(id);
  const timesReplaced = project && replacedTimes(pathOf(id));
  return timesReplaced ? { ...project, timesReplaced } : project;
}

/**
 * The same as `updateProject`, for fields that are as the page read them but for what was changed there.
 * False, and nothing is written, when another program has replaced the work since.
 */
export async function saveFields(
  id: string,
  patch: Partial<Project>,
  { timesReplaced = 0 }: ProjectUpdateOptions,
): Promise<boolean> {
  let isSaved = false;
  await changeProject(id, (project) => {
    isSaved = replacedTimes(pathOf(id)) === timesReplaced;
    return isSaved ? applyPatch(project, patch) : project;
  });
  return isSaved;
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
    artifacts: [...project.artifacts, artifact].slice(-MOST_ARTIFACTS),
  }));
}

export async function removeProject(id: string): Promise<void> {
  const path = projectPath(id);
  if (!path) return;
  await storeProject(path, null);
  // What another program holds only takes up room.
  await removePictures(id).catch((error) => console.error("[projects] 图片没有删除", error));
}

/** Another work may show them, too. */
async function removePictures(id: string): Promise<void> {
  if (!hasWorkPictures(id) || (await isInAnyWork(workPictureAddress(id)))) return;
  await removeWorkPictures(id);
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
  return there(getProjectSync(id));
}

function there(project: Project | null): Project {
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
  memory.lastChange = Math.max(Date.now(), timeIn(memory.lastChange) + 1);
  return new Date(Math.max(memory.lastChange, timeIn(before) + 1)).toISOString();
}
