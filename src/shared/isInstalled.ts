import type { SkillManifest, SkillSearchHit } from "./types/skills.ts";

/** Whether a skill of the market is among the local ones, whoever's it is there. */
export function isInstalled(
  { name, fullName }: Pick<SkillSearchHit, "name" | "fullName">,
  local: readonly Pick<SkillManifest, "id">[],
): boolean {
  return local.some(({ id }) => id === name || fullName.endsWith(`/${id}`));
}
