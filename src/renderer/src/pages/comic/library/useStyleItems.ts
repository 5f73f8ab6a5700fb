import { useEffect, useState } from "react";
import type { StylePreset } from "../../../../../shared/types/catalog.ts";
import { api } from "../../../api/bridge.ts";

const isStyle = ({ kind }: StylePreset) => kind !== "camera-language";

/** The styles of the style library, fetched when they are first shown; null until then. */
export function useStyleItems(isShown: boolean): readonly StylePreset[] | null {
  const [items, setItems] = useState<readonly StylePreset[] | null>(null);
  useEffect(() => {
    if (!isShown || items) return;
    let isHere = true;
    api.styles
      .catalog()
      .then(
        ({ presets }) => presets.filter(isStyle),
        () => [],
      )
      .then((found) => isHere && setItems(found));
    return () => {
      isHere = false;
    };
  }, [isShown, items]);
  return items;
}
