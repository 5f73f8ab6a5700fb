import type { Project } from "../../../../shared/types/project.ts";
import { seedDrama } from "./drama.ts";
import { seedNovel } from "./novel.ts";

export function seedProjects(): Project[] {
  return [seedNovel(), seedDrama()];
}
