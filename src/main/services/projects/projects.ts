import { readdirSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { isRecord } from "../../../shared/isRecord.ts";
import { countNonBlank } from "../../../shared/text.ts";
import type {
  Artifact,
  Chapter,
  Project,
  ProjectBrief,
  ProjectInit,
} from "../../../shared/types/project.ts";
import { getProjectsDir } from "../../base/dataFolder.ts";
import { readJsonFile, toJson, writeFileAtomic } from "../../base/files.ts";
import { newestFirst } from "../../base/newestFirst.ts";
import { applyPatch } from "../../base/patch.ts";
import { runState } from "../../base/runState.ts";
import { completeProject } from "./completeProject.ts";
import { newProject } from "./newProject.ts";

const ARTIFACTS_KEPT = 200;
const MISSING = "作品不存在或已被删除";

/** What the list said of each file when it was last read. */
const state = runState(() => ({
  briefs: new Map<string, { version: string; brief: ProjectBrief }>(),
}));

// Every change reads and writes the file without waiting in between: the page saves canvas,
// documents and chapters of one project at the same time.

export function getProjectSync(id: string): Project | null {
  const path = projectPath(id);
  return path ? readProject(path) : null;
}

export async function getProject(id: string): Promise<Project | null> {
  return getProjectSync(id);
}

export async function listProjects(): Promise<ProjectBrief[]> {
  for (const path of projectFiles()) {
    readBrief(path);
    // Hundreds of long books take a while at first: other calls get their turn in between.
    await nextTurn();
  }
  return listProjectsSync();
}

export function listProjectsSync(): ProjectBrief[] {
  return projectFiles()
    .map(readBrief)
    .filter((brief) => brief !== null)
    .sort(newestFirst);
}

export async function createProject(init: ProjectInit): Promise<Project> {
  const project = newProject(init);
  writeProject(project);
  return project;
}

/** Each field of the patch replaces the stored one whole, lists included. */
export async function updateProject(id: string, patch: Partial<Project>): Promise<Project> {
  const project = existingProject(id);
  return saveChange({ ...applyPatch(project, patch), id: project.id });
}

/** A change by hand: new text brings its own word count. */
export async function updateChapter(
  projectId: string,
  chapterId: string,
  patch: Partial<Chapter>,
): Promise<Project> {
  const project = existingProject(projectId);
  const counted =
    typeof patch.content === "string"
      ? { ...patch, wordCount: countNonBlank(patch.content) }
      : patch;
  let found = false;
  const volumes = project.volumes.map((volume) => ({
    ...volume,
    chapters: volume.chapters.map((chapter) => {
      if (chapter.id !== chapterId) return chapter;
      found = true;
      return applyPatch(chapter, counted);
    }),
  }));
  if (!found) throw new Error("章节不存在");
  return saveChange({ ...project, volumes });
}

export async function appendArtifact(projectId: string, artifact: Artifact): Promise<void> {
  const project = getProjectSync(projectId);
  if (!project) return;
  const artifacts = [...project.artifacts, artifact].slice(-ARTIFACTS_KEPT);
  saveChange({ ...project, artifacts });
}

export async function removeProject(id: string): Promise<void> {
  const path = projectPath(id);
  if (path) rmSync(path, { force: true });
}

/** An id is a file's name, never a way to another folder: null for one that names no project. */
function projectPath(id: string): string | null {
  const namesFile = typeof id === "string" && id !== "" && !/[/\\]|\.\./.test(id);
  return namesFile ? join(getProjectsDir(), `${id}.json`) : null;
}

function readProject(path: string): Project | null {
  const file = readJsonFile(path);
  if (file.state !== "read" || !isRecord(file.value)) return null;
  return completeProject(file.value as unknown as Project);
}

export function existingProject(id: string): Project {
  const project = getProjectSync(id);
  if (!project) throw new Error(MISSING);
  return project;
}

function saveChange(project: Project): Project {
  const changed = { ...project, updatedAt: new Date().toISOString() };
  writeProject(changed);
  return changed;
}

function writeProject(project: Project): void {
  const path = projectPath(project.id);
  if (!path) throw new Error(MISSING);
  state().briefs.delete(path);
  writeFileAtomic(path, toJson(project));
}

function projectFiles(): string[] {
  const folder = getProjectsDir();
  return readdirSync(folder)
    .filter((name) => name.endsWith(".json"))
    .map((name) => join(folder, name));
}

/** Null for a file that holds no project: the list passes over it. */
function readBrief(path: string): ProjectBrief | null {
  try {
    const { mtimeMs, size } = statSync(path);
    const version = `${mtimeMs} ${size}`;
    const known = state().briefs.get(path);
    if (known?.version === version) return known.brief;
    const brief = briefOf(readProject(path));
    if (brief) state().briefs.set(path, { version, brief });
    return brief;
  } catch {
    return null;
  }
}

function briefOf(project: Project | null): ProjectBrief | null {
  if (!project?.id) return null;
  const { id, kind, title, premise, updatedAt, createdAt } = project;
  const chapters = project.volumes.flatMap((volume) => volume.chapters);
  const wordCount = chapters.reduce((sum, chapter) => sum + chapter.wordCount, 0);
  return {
    id,
    kind,
    title,
    premise,
    chapterCount: chapters.length,
    wordCount,
    updatedAt,
    createdAt,
  };
}
