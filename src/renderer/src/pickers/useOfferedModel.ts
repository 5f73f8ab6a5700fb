import { useModels } from "../stores/models/models.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { stillOffered } from "./modelGroups.ts";

/** The text model that was chosen on a page, as long as the channel in use offers it. */
export function useOfferedModel(chosen: string | null): string | undefined {
  const settings = useSettings((state) => state.settings);
  const catalog = useModels((state) => state.catalog);
  return stillOffered(chosen, settings, catalog);
}
