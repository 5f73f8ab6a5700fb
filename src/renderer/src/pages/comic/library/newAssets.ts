import type {
  CharacterCard,
  CharacterRole,
  CharacterVariation,
  Project,
} from "../../../../../shared/types/project.ts";
import { addedKey, type EntryKind } from "../../../../../shared/work/addedEntry.ts";
import { uid } from "./uid.ts";

export interface CharacterForm {
  name: string;
  role: CharacterRole;
  appearance: string;
  profile: string;
  /** One to a line: "标签：描述". */
  variations: string;
}

export const EMPTY_FORM: CharacterForm = {
  name: "",
  role: "protagonist",
  appearance: "",
  profile: "",
  variations: "",
};

/** The work's characters with the new one; fails with a sentence when its name is taken. */
export function withCharacter(
  { characters }: Pick<Project, "characters">,
  form: CharacterForm,
): CharacterCard[] {
  const name = form.name.trim();
  if (characters.some((card) => card.name.trim() === name)) {
    throw new Error(`角色「${name}」已存在`);
  }
  const card: CharacterCard = {
    id: uid("char"),
    name,
    aliases: [],
    role: form.role,
    profile: form.profile.trim(),
    appearance: form.appearance.trim(),
    variations: readVariations(form.variations),
    statusNotes: "",
  };
  return [...characters, card];
}

function readVariations(text: string): CharacterVariation[] {
  const lines = text.split("\n").map((line) => line.trim());
  return lines.filter(Boolean).map((line, place) => {
    const colon = line.search(/[:：]/);
    const label = colon < 0 ? line : line.slice(0, colon).trim();
    return {
      id: uid("var"),
      label: label || `变体 ${place + 1}`,
      description: colon < 0 ? "" : line.slice(colon + 1).trim(),
    };
  });
}

export interface EntryForm {
  key: string;
  content: string;
}

/** The worldbook with the new entry, whose key begins with its kind; fails like `withCharacter`. */
export function withEntry(
  { worldbook }: Pick<Project, "worldbook">,
  kind: EntryKind,
  form: EntryForm,
): Project["worldbook"] {
  const key = addedKey(kind, form.key.trim());
  const taken = worldbook.some((entry) => entry.key?.trim().toLowerCase() === key.toLowerCase());
  if (taken) throw new Error(`词条「${key}」已存在`);
  return [...worldbook, { id: uid("wb"), key, content: form.content.trim() }];
}
