import { useEffect, useState } from "react";

/** What has the focus, then everything around it from the inside out. */
export type FocusPath = HTMLElement[];

export function focusPath(): FocusPath {
  const path: FocusPath = [];
  let element = document.activeElement as HTMLElement | null;
  for (; element; element = element.parentElement) path.push(element);
  return path;
}

/** When what holds the focus goes with the calling component, the focus goes back to where it was. */
export function useFocusReturn(): void {
  const [opener] = useState(focusPath);
  useEffect(() => () => returnFocus(opener), [opener]);
}

export function returnFocus([opener, ...around]: FocusPath): void {
  if (document.activeElement !== document.body) return;
  if (opener?.isConnected) {
    opener.focus();
    return;
  }
  // A dialog has deleted the row that it was opened from: the list around it goes on.
  const place = around.find((element) => element.isConnected);
  if (place?.closest("main, section")) place.querySelector<HTMLElement>("button:enabled")?.focus();
}
