import type { WorldbookEntry } from "../../../../shared/types/project.ts";
import { kindOfAdded } from "../../../../shared/work/addedEntry.ts";

/** Worldbook entries have no kind of their own: a key with one of these words names a prop. */
const PROP_KEYWORDS: readonly string[] = [
  "道具",
  "物品",
  "法器",
  "武器",
  "法宝",
  "丹药",
  "装备",
  "服装",
  "信物",
  "令牌",
  "车辆",
  "符",
  "宝物",
  "器",
];

/** The script writer takes vehicles for a part of the scene. */
export const SCRIPT_PROP_KEYWORDS: readonly string[] = PROP_KEYWORDS.filter(
  (word) => word !== "车辆",
);

/** The film props of a worldbook, in its order. Of keys that differ only in letter case the first counts. */
export function filmProps(
  worldbook: readonly WorldbookEntry[],
  keywords = PROP_KEYWORDS,
): WorldbookEntry[] {
  const taken = new Set<string>();
  return worldbook.flatMap(({ id, key: stored, content }) => {
    const key = stored?.trim() ?? "";
    const name = key.toLowerCase();
    const isPlace = kindOfAdded(key) === "场景";
    if (isPlace || taken.has(name) || !keywords.some((word) => key.includes(word))) return [];
    taken.add(name);
    return [{ id, key, content: content ?? "" }];
  });
}
