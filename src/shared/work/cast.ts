import type { CharacterCard, Project, Scene, Shot } from "../types/project.ts";
import { type Lists, withSameMaker } from "./keptLists.ts";

type Cast = Pick<Scene | Shot, "characterIds" | "uncast">;

/** Who the names mean. Those that no card bears stay, for the cards to come. */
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
  const exact = cardNamed(named, name);
  if (exact) return exact;
  const [longest] = named
    .filter((card) => name.includes(card.name))
    .toSorted((a, b) => b.name.length - a.name.length);
  if (!longest) return named.find((card) => card.name.includes(name));
  const behind = name.slice(name.indexOf(longest.name) + longest.name.length);
  return ONE_MORE_CHARACTER.test(behind) ? undefined : longest;
}

/** Who has exactly this name or alias, whatever a bracket adds to it. */
export function cardNamed(
  characters: readonly CharacterCard[],
  name: string,
): CharacterCard | undefined {
  const bearing = (known: string) =>
    characters.find((card) => card.name === known || card.aliases.includes(known));
  const bare = name.replace(IN_BRACKETS, "").trim();
  return bearing(name) ?? (bare ? bearing(bare) : undefined);
}

/** 苏尘（画外音） is 苏尘. */
const IN_BRACKETS = /[（(][^（()）]*[）)]/g;

/** 林晚秋 isn't 林晚, but 林晚小姐 is. */
const ONE_MORE_CHARACTER = /^\p{Script=Han}(?!\p{Script=Han})/u;

/** Before the prompt for pictures that a creator had written into an appearance. */
export const THREE_VIEW_PROMPT = "[三视图提示词]";

/** How somebody looks, in the words of whoever wrote the card. */
export function looksOf({ appearance }: Pick<CharacterCard, "appearance">): string {
  const [looks = ""] = appearance.split(THREE_VIEW_PROMPT);
  return looks.trim();
}

/**
 * The project after its characters were other ones. Who has gone leaves the name in the scenes and shots;
 * a card of exactly that name or alias takes its place there.
 */
export function withChangedCast(project: Project, before: readonly CharacterCard[]): Project {
  const { characters } = project;
  const present = new Set(characters.map(({ id }) => id));
  const gone = new Map(before.flatMap(({ id, name }) => (present.has(id) ? [] : [[id, name]])));
  const cast = <T extends Cast>(record: T): T => {
    const left = record.characterIds.flatMap((id) => gone.get(id) || []);
    const names = [...(record.uncast ?? []), ...left];
    const found = names.flatMap((name) => cardNamed(characters, name)?.id ?? []);
    const staying = record.characterIds.filter((id) => !gone.has(id));
    if (found.length === 0 && staying.length === record.characterIds.length) return record;
    const uncast = names.filter((name) => !cardNamed(characters, name));
    return {
      ...record,
      characterIds: [...new Set([...staying, ...found])],
      uncast: uncast.length > 0 ? [...new Set(uncast)] : undefined,
    };
  };
  const castLists = <T extends Lists>(lists: T): T => {
    const scenes = mapSame(lists.scenes, cast);
    const shots = mapSame(lists.shots, cast);
    const isSame = scenes === lists.scenes && shots === lists.shots;
    return isSame ? lists : withSameMaker(lists, { ...lists, scenes, shots });
  };
  const volumes = mapSame(project.volumes, (volume) => {
    const chapters = mapSame(volume.chapters, (chapter) => {
      const changed = castLists(chapter);
      const keptLists = chapter.keptLists && mapSame(chapter.keptLists, castLists);
      return keptLists === chapter.keptLists ? changed : { ...changed, keptLists };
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
