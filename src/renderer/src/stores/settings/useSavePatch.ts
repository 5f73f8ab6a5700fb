import type { AppSettings } from "../../../../shared/types/settings.ts";
import { useToast } from "../ui/ui.ts";
import { useSettings } from "./settings.ts";

export const SAVE_FAILED = "保存失败，请重试";

/** Saves fields that take effect at once; a failure is told in a toast. */
export function useSavePatch(): (fields: Partial<AppSettings>) => Promise<boolean> {
  const patch = useSettings((state) => state.patch);
  const toast = useToast();
  return async (fields) => {
    const isSaved = await patch(fields);
    if (!isSaved) toast(SAVE_FAILED, "error");
    return isSaved;
  };
}
