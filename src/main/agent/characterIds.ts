import type { Project } from "../../shared/types/project.ts";

/** The cards that the names mean. The first card that fits wins, also over a later exact name. */
export function mapCharacterIds(project: Project, names: string[]): string[] {
  // Every text contains an empty name.
  const named = project.characters.filter((card) => card.name);
  const ids = new Set<string>();
  for (const name of names) {
    const card = named.find(
      (candidate) =>
        candidate.aliases.includes(name) ||
        candidate.name.includes(name) ||
        name.includes(candidate.name),
    );
    if (card) ids.add(card.id);
  }
  return [...ids];
}
