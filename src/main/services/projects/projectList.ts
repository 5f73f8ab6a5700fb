import { readdirSync } from "node:fs";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { briefOf } from "../../../shared/projectBrief.ts";
import type { ProjectBrief } from "../../../shared/types/project.ts";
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

function listProjectsSync(): ProjectBrief[] {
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
    if (project !== undefined) return project && briefOf(project);
    const known = state().briefs.get(path);
    if (known?.version === version) return known.brief;
    const loaded = loadProject(path);
    const brief = loaded && briefOf(loaded);
    if (brief) state().briefs.set(path, { version, brief });
    return brief;
  } catch {
    return null;
  }
}
