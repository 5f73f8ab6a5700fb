import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { TestCore } from "./testCore.ts";

/** Writes skills into the core's skills folder, each by its path there and the text of its SKILL.md. */
export function writeSkills(core: TestCore, skills: Record<string, string | Buffer>): void {
  for (const [path, text] of Object.entries(skills)) {
    const file = join(skillsFolder(core), path, "SKILL.md");
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, text);
  }
}

export function skillsFolder(core: TestCore): string {
  return core.path(".agents", "skills");
}
