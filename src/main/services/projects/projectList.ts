import { readdirSync } from "node:fs";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import type { Project, ProjectBrief } from "../../../shared/types/project.ts";
import { recordsIn } from "../../base/asRecord.ts";
import { getProjectsDir } from "../../base/dataFolder.ts";
import { newestFirst } from "../../base/newestFirst.ts";
import { runState } from "../../base/runState.ts";
import { fileVersion, loadProject, projectInMemory } from "./projectMemory.ts";

/** What the list said of each file when it was last read. */
const state = runState(() => ({
  briefs: new Map<string, { version: string; brief: ProjectBrief }>(),
}));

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

function projectFiles(): string[] {
  const folder = getProjectsDir();
  return readdirSync(folder)
    .filter((name) => name.endsWith(".json"))
    .map((name) => join(folder, name));
}

/** Null for a file that holds no project: the list passes over it. */
function readBrief(path: string): ProjectBrief | null {
  try {
    const version = fileVersion(path);
    const project = projectInMemory(path, version);
    if (project !== undefined) return briefOf(project);
    const known = state().briefs.get(path);
    if (known?.version === version) return known.brief;
    const brief = briefOf(loadProject(path));
    if (brief) state().briefs.set(path, { version, brief });
    return brief;
  } catch {
    return null;
  }
}

function briefOf(project: Project | null): ProjectBrief | null {
  if (!project) return null;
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
    openEntryCount: recordsIn(project.continuity).filter(({ status }) => status === "open").length,
    updatedAt,
    createdAt,
  };
}
