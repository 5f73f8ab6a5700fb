import { isRecord } from "../../../../../shared/isRecord.ts";
import type {
  CharacterCard,
  CharacterVariation,
  Project,
  WorldbookEntry,
} from "../../../../../shared/types/project.ts";
import { localDate } from "../../../text/format.ts";
import { uid } from "./uid.ts";

type Assets = Pick<Project, "characters" | "worldbook">;

/** The file that carries a work's characters and worldbook to another. Written in this order. */
export interface AssetBundle extends Assets {
  version: 1;
  exportedAt: string;
  title: string;
}

export function buildAssetBundle({ title, characters, worldbook }: Project): AssetBundle {
  return { version: 1, exportedAt: new Date().toISOString(), title, characters, worldbook };
}

/** What its file is called by: a title and an ending. */
export function assetBundleName({ title, exportedAt }: AssetBundle): [string, string] {
  return [title || "作品", `-资产-${localDate(exportedAt)}.json`];
}

/** Records of a file that anyone may have written: only that they have a name is certain. */
export interface ImportedAssets {
  characters: Record<string, unknown>[];
  worldbook: Record<string, unknown>[];
}

export function sanitizeAssetBundle(raw: unknown): ImportedAssets {
  const file = isRecord(raw) ? raw : {};
  return {
    characters: recordsNamed(file.characters, "name"),
    worldbook: recordsNamed(file.worldbook, "key"),
  };
}

function recordsNamed(list: unknown, field: string): Record<string, unknown>[] {
  return recordsOf(list).filter((record) => textOf(record[field]).trim() !== "");
}

export interface MergedAssets extends Assets {
  addedCharacters: number;
  addedEntries: number;
}

/** Adds what the work doesn't have yet. Names are compared without regard to letter case. */
export function mergeAssetBundle(project: Assets, bundle: ImportedAssets): MergedAssets {
  const characters = newOnes(project.characters, bundle.characters, "name", toCharacter);
  const worldbook = newOnes(project.worldbook, bundle.worldbook, "key", toEntry);
  return {
    characters: [...project.characters, ...characters],
    worldbook: [...project.worldbook, ...worldbook],
    addedCharacters: characters.length,
    addedEntries: worldbook.length,
  };
}

/** Of records with one name the first counts. */
function newOnes<F extends string, T extends Record<F, string>>(
  existing: readonly T[],
  imported: readonly Record<string, unknown>[],
  field: F,
  make: (record: Record<string, unknown>, name: string) => T,
): T[] {
  const taken = new Set(existing.map((record) => textOf(record[field]).trim().toLowerCase()));
  return imported.flatMap((record) => {
    const name = textOf(record[field]).trim();
    if (taken.has(name.toLowerCase())) return [];
    taken.add(name.toLowerCase());
    return [make(record, name)];
  });
}

/** Fields that this program doesn't know travel along. */
function toCharacter(record: Record<string, unknown>, name: string): CharacterCard {
  return {
    ...record,
    id: uid("char-imp"),
    name,
    aliases: Array.isArray(record.aliases) ? record.aliases.filter(isText) : [],
    // A role of the creator's own stays, and shows as it is.
    role: isText(record.role) ? record.role : "supporting",
    profile: textOf(record.profile),
    appearance: textOf(record.appearance),
    statusNotes: textOf(record.statusNotes),
    variations: toVariations(record.variations),
  };
}

function toVariations(list: unknown): CharacterVariation[] {
  const taken = new Set<string>();
  return recordsOf(list).map((record) => {
    const own = textOf(record.id);
    const id = own && !taken.has(own) ? own : uid("var");
    taken.add(id);
    return {
      ...record,
      id,
      label: textOf(record.label),
      description: textOf(record.description),
    };
  });
}

function toEntry(record: Record<string, unknown>, key: string): WorldbookEntry {
  return { id: uid("wb-imp"), key, content: textOf(record.content) };
}

const isText = (value: unknown): value is string => typeof value === "string";
const textOf = (value: unknown) => (isText(value) ? value : "");
const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);
