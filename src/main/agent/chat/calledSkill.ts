import type { SkillManifest } from "../../../shared/types/skills.ts";
import { listLocalSkillsSync } from "../../services/skills/skillsFolder.ts";

/** The enabled skill that a message begins with, written as the "/" palette writes it. */
export function calledSkill(text: string): SkillManifest | undefined {
  const isCalled = ({ name, enabled }: SkillManifest) =>
    enabled && text.startsWith(`/${name}`) && /^(\s|$)/.test(text.slice(name.length + 1));
  return listLocalSkillsSync()
    .filter(isCalled)
    .toSorted((a, b) => b.name.length - a.name.length)[0];
}
