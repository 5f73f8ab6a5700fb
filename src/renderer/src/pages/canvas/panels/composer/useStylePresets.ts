import { useEffect, useState } from "react";
import type { StylePreset } from "../../../../../../shared/types/catalog.ts";
import { api } from "../../../../api/bridge.ts";

export interface StylePresets {
  presets: readonly StylePreset[];
  error: string | null;
}

/** The style library, as it was when the composer came. */
export function useStylePresets(): StylePresets {
  const [library, setLibrary] = useState<StylePresets>({ presets: [], error: null });

  useEffect(() => {
    let isHere = true;
    api.styles
      .catalog()
      .then(
        ({ presets }) => ({ presets, error: null }),
        () => ({ presets: [], error: "风格库同步失败，可稍后重试" }),
      )
      .then((answer) => isHere && setLibrary(answer));
    return () => {
      isHere = false;
    };
  }, []);

  return library;
}
