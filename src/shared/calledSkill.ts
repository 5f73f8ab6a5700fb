import { skillKey } from "./skillKey.ts";
import type { SkillManifest } from "./types/skills.ts";

/** What a message begins with to call a skill: its name, or its key where two enabled ones share a name. */
export function skillCall(skill: SkillManifest, skills: readonly SkillManifest[]): string {
  const namesakes = skills.filter(({ name, enabled }) => enabled && name === skill.name);
  return `/${namesakes.length > 1 ? skillKey(skill) : skill.name}`;
}

/** The enabled skill that a message calls. */
export function calledSkill(
  text: string,
  skills: readonly SkillManifest[],
): SkillManifest | undefined {
  const isCalled = (call: string) =>
    text.startsWith(`/${call}`) && /^(\s|$)/.test(text.slice(call.length + 1));
  const enabled = skills.filter((skill) => skill.enabled);
  return (
    enabled.find((skill) => isCalled(skillKey(skill))) ??
    enabled
      .filter(({ name }) => isCalled(name))
      .toSorted((a, b) => b.name.length - a.name.length)[0]
  );
}
