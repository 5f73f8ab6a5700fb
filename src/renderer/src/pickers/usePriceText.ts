import type { ModelCapability } from "../../../shared/types/catalog.ts";
import { useModels } from "../stores/models/models.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { ownModelsChannel } from "./modelGroups.ts";

/**
 * A model's price, as it was `stored` when the model was chosen; empty for texts while another channel than
 * the gateway writes them.
 */
export function usePriceText(
  capability: ModelCapability,
): (model: string, stored?: string) => string {
  const settings = useSettings((state) => state.settings);
  const { catalog, priceLabel } = useModels();
  const isOwn = capability === "text" && ownModelsChannel(settings, catalog) !== undefined;
  return (model, stored) => (isOwn ? "" : stored || priceLabel(model));
}
