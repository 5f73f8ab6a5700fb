// The places and props that the creator adds to a work are entries of its worldbook. Their keys begin with what
// they are.

const ENTRY_KINDS = ["场景", "道具"] as const;
export type EntryKind = (typeof ENTRY_KINDS)[number];

/** "道具·青铜令牌" */
export function addedKey(kind: EntryKind, name: string): string {
  const prefix = `${kind}·`;
  return name.startsWith(prefix) ? name : prefix + name;
}

/** Nothing for an entry of the world itself. */
export const kindOfAdded = (key: string) => ENTRY_KINDS.find((kind) => key.startsWith(`${kind}·`));

/** What texts call an entry: for "场景·旧宅 · 雪夜" they have "旧宅". */
export const nameInTexts = (key: string) =>
  (kindOfAdded(key) ? key.split("·")[1]?.trim() : "") || key;
