import { useEffect, useState } from "react";

/**
 * Follows a value that moves parts of the page, but never while a mouse button is held: the press that
 * changes it would miss what it was meant for.
 */
export function useWhenReleased<T>(value: T): T {
  const [isPressed, setPressed] = useState(false);
  const [shown, setShown] = useState(value);
  if (!isPressed && shown !== value) setShown(value);

  useEffect(() => {
    const press = () => setPressed(true);
    // The click comes right after the release.
    const release = () => setTimeout(() => setPressed(false));
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    window.addEventListener("pointerdown", press, options);
    window.addEventListener("pointerup", release, options);
    window.addEventListener("pointercancel", release, options);
    // The menu takes the button's release.
    window.addEventListener("contextmenu", release, options);
    return () => listening.abort();
  }, []);
  return shown;
}
