import { useSyncExternalStore } from "react";

/** The same height as in the style sheets. */
const lowWindow = matchMedia("(max-height: 799px)");

function follow(onChange: () => void): () => void {
  lowWindow.addEventListener("change", onChange);
  return () => lowWindow.removeEventListener("change", onChange);
}

/** Whether what stands around the text has to fold, so that enough lines of it are left. */
export function useLowWindow(): boolean {
  return useSyncExternalStore(follow, () => lowWindow.matches);
}
