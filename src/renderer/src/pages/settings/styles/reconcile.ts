import type { StyleCatalog, StylePreset } from "../../../../../shared/types/catalog.ts";

export type StyleChange = { added: StylePreset } | { removed: string };

/**
 * The catalog after a sync or a change. A back-end that answers with an empty one leaves the presets
 * on view in their place, with the change made to them.
 */
export function reconcile(
  previous: StyleCatalog | null,
  answer: StyleCatalog,
  change?: StyleChange,
): StyleCatalog {
  if (answer.presets.length > 0 || !previous || previous.presets.length === 0) return answer;
  const staying = previous.presets.filter(
    ({ id }) => !change || !("removed" in change) || id !== change.removed,
  );
  return {
    ...answer,
    presets: change && "added" in change ? [...staying, change.added] : staying,
  };
}
