import { MODEL_CAPABILITY_TEXT } from "../../../shared/capabilities.ts";
import type { ModelCapability, ModelInfo } from "../../../shared/types/catalog.ts";

export interface ModelGroup {
  title: string;
  models: ModelInfo[];
}

/** The models of the wanted capabilities, each capability under its title; none stays empty. */
export function groupModels(
  models: readonly ModelInfo[],
  wanted: ModelCapability | readonly ModelCapability[],
): ModelGroup[] {
  const isWanted = new Set([wanted].flat());
  return Object.entries(MODEL_CAPABILITY_TEXT)
    .map(([capability, title]) => ({
      title,
      models: models.filter(
        (model) => model.capability === capability && isWanted.has(model.capability),
      ),
    }))
    .filter((group) => group.models.length > 0);
}

/** The price as the list shows it; the trigger's words are the models store's. */
export function entryPrice({ priceCny, priceUnit }: ModelInfo): string | null {
  if (priceCny === null) return null;
  return `¥${priceCny.toFixed(2)} / ${priceUnit === "token" ? "1M" : "次"}`;
}
