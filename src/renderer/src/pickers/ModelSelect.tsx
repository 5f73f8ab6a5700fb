import { useEffect } from "react";
import type { ModelCapability } from "../../../shared/types/catalog.ts";
import { useModels } from "../stores/models/models.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { type ModelSelectLook, ModelSelectView } from "./ModelSelectView.tsx";

export interface ModelSelectProps extends ModelSelectLook {
  capability?: ModelCapability | readonly ModelCapability[];
  /** Without it the settings' active model shows; an empty text is a value. */
  value?: string;
}

export function ModelSelect({ capability = "text", value, ...look }: ModelSelectProps) {
  const { catalog, loading, load, priceLabel } = useModels();
  const activeModel = useSettings((state) => state.settings?.activeModel ?? null);

  useEffect(() => {
    void load();
  }, [load]);

  return (
    <ModelSelectView
      {...look}
      capability={capability}
      current={value ?? activeModel}
      catalog={catalog}
      loading={loading}
      priceLabel={priceLabel}
    />
  );
}
