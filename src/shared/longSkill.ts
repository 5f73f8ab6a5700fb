import type { SkillManifest } from "./types/skills.ts";

/** So much of a skill's text goes to the model when a message calls the skill. */
export const SKILL_LENGTH_READ = 8000;

export const LONG_SKILL = "内容超过 8,000 字，使用时模型只读到前 8,000 字";

/** Follows the news that the skill is installed. */
export function longSkillNote(skill: Pick<SkillManifest, "isLong"> | undefined): string {
  return skill?.isLong ? `。它的${LONG_SKILL}` : "";
}
