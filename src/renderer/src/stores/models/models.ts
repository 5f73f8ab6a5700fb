import { create } from "zustand";
import type { ModelCatalog } from "../../../../shared/types/catalog.ts";
import { api } from "../../api/bridge.ts";

interface ModelsStore {
  catalog: ModelCatalog | null;
  loading: boolean;
  /** Fetches the catalog once a run; with `force` the core asks the gateway anew each time. */
  load: (force?: boolean) => Promise<void>;
  /** Replaced with the catalog, so that a screen which reads only this is drawn again too. */
  priceLabel: (modelName: string) => string;
}

const UNPRICED = "以网关计费为准";
const PRICE_SUFFIX = { token: " / 1M tokens", call: " / 次" };

function priceLabelsOf(catalog: ModelCatalog | null): ModelsStore["priceLabel"] {
  return (modelName) => {
    const model = catalog?.models.find(({ name }) => name === modelName);
    if (!model || model.priceCny === null || model.priceUnit === "unknown") return UNPRICED;
    return `¥${model.priceCny.toFixed(2)}${PRICE_SUFFIX[model.priceUnit]}`;
  };
}

let loadedOnce = false;

export const useModels = create<ModelsStore>((set, get) => ({
  catalog: null,
  loading: false,

  load: async (force = false) => {
    if (!force && (loadedOnce || get().loading)) return;
    set({ loading: true });
    try {
      const catalog = force ? await api.models.sync() : await api.models.catalog({});
      loadedOnce = true;
      set({ catalog, priceLabel: priceLabelsOf(catalog) });
    } catch {
      // The next load tries again.
    }
    set({ loading: false });
  },

  priceLabel: priceLabelsOf(null),
}));
