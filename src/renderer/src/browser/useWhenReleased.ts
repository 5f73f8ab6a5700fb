import { useEffect, useState } from "react";

/**
 * Follows a value that moves parts of the page, but never while a mouse button is held: the press that
 * changes it would miss what it was meant for.
 */
export function useWhenReleased<T>(value: T): T {
  const [isHeld, setHeld] = useState(false);
  const [shown, setShown] = useState(value);
  if (!isHeld && shown !== value) setShown(value);

  useEffect(() => {
    const hold = () => setHeld(true);
    // The click comes right after the release.
    const release = () => setTimeout(() => setHeld(false));
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    window.addEventListener("pointerdown", hold, options);
    window.addEventListener("pointerup", release, options);
    window.addEventListener("pointercancel", release, options);
    // The menu takes the button's release.
    window.addEventListener("contextmenu", release, options);
    return () => listening.abort();
  }, []);
  return shown;
}
