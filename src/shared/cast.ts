import type { CharacterCard, Project, Scene, Shot } from "./types/project.ts";

type Cast = Pick<Scene | Shot, "characterIds" | "uncast">;

/** Who the names mean. Those that no card bears are kept, for the cards to come. */
export function castOf(characters: readonly CharacterCard[], names: readonly string[]): Cast {
  const ids = new Set<string>();
  const uncast: string[] = [];
  for (const name of names) {
    const card = cardOf(characters, name);
    if (card) ids.add(card.id);
    else uncast.push(name);
  }
  return { characterIds: [...ids], ...(uncast.length > 0 && { uncast }) };
}

/** The first card that fits wins, also over a later exact name. */
function cardOf(characters: readonly CharacterCard[], name: string): CharacterCard | undefined {
  return characters.find(
    (card) =>
      // Every text contains an empty name.
      card.name &&
      (card.aliases.includes(name) || card.name.includes(name) || name.includes(card.name)),
  );
}

/** The project with its new characters in the scenes and shots that name them. */
export function withNewCast(project: Project): Project {
  const { characters } = project;
  const cast = <T extends Cast>(record: T): T => {
    const { uncast = [], characterIds } = record;
    const found = castOf(characters, uncast);
    if (found.characterIds.length === 0) return record;
    const ids = new Set([...characterIds, ...found.characterIds]);
    return { ...record, characterIds: [...ids], uncast: found.uncast };
  };
  const volumes = mapSame(project.volumes, (volume) => {
    const chapters = mapSame(volume.chapters, (chapter) => {
      const scenes = mapSame(chapter.scenes, cast);
      const shots = mapSame(chapter.shots, cast);
      const isSame = scenes === chapter.scenes && shots === chapter.shots;
      return isSame ? chapter : { ...chapter, scenes, shots };
    });
    return chapters === volume.chapters ? volume : { ...volume, chapters };
  });
  return volumes === project.volumes ? project : { ...project, volumes };
}

/** The list itself while nothing in it changes: the store writes only what is new. */
function mapSame<T>(records: T[], change: (record: T) => T): T[] {
  const changed = records.map(change);
  return changed.some((record, place) => record !== records[place]) ? changed : records;
}
