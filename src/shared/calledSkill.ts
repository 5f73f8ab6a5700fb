import type { SkillManifest } from "./types/skills.ts";

/** The enabled skill that a message begins with, written as the "/" palette writes it. */
export function calledSkill(
  text: string,
  skills: readonly SkillManifest[],
): SkillManifest | undefined {
  const isCalled = ({ name, enabled }: SkillManifest) =>
    enabled && text.startsWith(`/${name}`) && /^(\s|$)/.test(text.slice(name.length + 1));
  return skills.filter(isCalled).toSorted((a, b) => b.name.length - a.name.length)[0];
}
