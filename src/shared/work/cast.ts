import type { CharacterCard, Project, Scene, Shot } from "../types/project.ts";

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

/** A whole name before a part of one, and the longest name that is a part. */
function cardOf(characters: readonly CharacterCard[], name: string): CharacterCard | undefined {
  // Every text contains an empty name.
  const named = characters.filter((card) => card.name);
  const exact = named.find((card) => card.name === name || card.aliases.includes(name));
  if (exact) return exact;
  const [longest] = named
    .filter((card) => name.includes(card.name))
    .toSorted((a, b) => b.name.length - a.name.length);
  if (!longest) return named.find((card) => card.name.includes(name));
  const behind = name.slice(name.indexOf(longest.name) + longest.name.length);
  return ONE_MORE_CHARACTER.test(behind) ? undefined : longest;
}

/** 林晚秋 isn't 林晚, but 林晚小姐 is. */
const ONE_MORE_CHARACTER = /^\p{Script=Han}(?!\p{Script=Han})/u;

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
