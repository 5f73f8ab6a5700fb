import type { AppSettings } from "../../../../shared/types/settings.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { useToast } from "../ui/ui.ts";
import { useSettings } from "./settings.ts";

/** Each change of a setting goes to the core at once. */
export const savedSettings: TextSaver = { savedAs: "settings" };

export const saveFailure = () => useSettings.getState().saveFailure;

/** Saves fields that take effect at once; a failure is told in a toast. */
export function useSavePatch(): (fields: Partial<AppSettings>) => Promise<boolean> {
  const patch = useSettings((state) => state.patch);
  const toast = useToast();
  return async (fields) => {
    const isSaved = await patch(fields);
    if (!isSaved) toast(saveFailure(), "error");
    return isSaved;
  };
}
