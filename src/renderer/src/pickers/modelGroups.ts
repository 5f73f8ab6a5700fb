import { MODEL_CAPABILITY_TEXT } from "../../../shared/capabilities.ts";
import { defaultChannel, GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import type { ModelCapability, ModelCatalog, ModelInfo } from "../../../shared/types/catalog.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";

export interface ModelGroup {
  title: string;
  models: OfferedModel[];
}

export interface OfferedModel {
  name: string;
  /** Only models of the gateway have one. */
  price?: string;
}

type Wanted = ModelCapability | readonly ModelCapability[];

/**
 * The channel whose own list stands in for the catalog's text models: those are the gateway's, and
 * another channel wouldn't know them.
 */
export function ownModelsChannel(
  settings: AppSettings | null,
  catalog: ModelCatalog | null,
): ProviderConfig | undefined {
  const active = settings?.providers.find(({ id }) => id === settings.activeProviderId);
  const channel = (settings && defaultChannel(settings)) ?? active;
  if (!channel || channel.id !== GATEWAY_CHANNEL_ID) return channel;
  const hasText = catalog?.models.some(({ capability }) => capability === "text");
  return catalog && !hasText ? channel : undefined;
}

/**
 * The text model that was chosen, unless the channel in use doesn't offer it. What the gateway offers is
 * unknown until its catalog is there.
 */
export function stillOffered(
  model: string | null,
  settings: AppSettings | null,
  catalog: ModelCatalog | null,
): string | undefined {
  if (!model) return undefined;
  const own = ownModelsChannel(settings, catalog);
  const isUnknown = (!own || own.id === GATEWAY_CHANNEL_ID) && !catalog?.models.length;
  const offers = groupModels(catalog, "text", own).flatMap(({ models }) => models);
  return isUnknown || offers.some(({ name }) => name === model) ? model : undefined;
}

/** The models of the wanted capabilities, each capability under its title; none stays empty. */
export function groupModels(
  catalog: ModelCatalog | null,
  wanted: Wanted,
  own?: Pick<ProviderConfig, "label" | "models">,
): ModelGroup[] {
  const isWanted = new Set([wanted].flat());
  return Object.entries(MODEL_CAPABILITY_TEXT)
    .filter(([capability]) => isWanted.has(capability as ModelCapability))
    .map(([capability, title]) =>
      capability === "text" && own
        ? { title: own.label || title, models: own.models.map((name) => ({ name })) }
        : { title, models: offered(catalog, capability) },
    )
    .filter((group) => group.models.length > 0);
}

function offered(catalog: ModelCatalog | null, capability: string): OfferedModel[] {
  const models = catalog?.models.filter((model) => model.capability === capability) ?? [];
  return models.map((model) => ({ name: model.name, price: entryPrice(model) }));
}

/** The price as the list shows it; the trigger's words are the models store's. */
export function entryPrice({ priceCny, priceUnit }: ModelInfo): string {
  if (priceCny === null) return "以网关计费为准";
  return `¥${priceCny.toFixed(2)} / ${priceUnit === "token" ? "1M" : "次"}`;
}
