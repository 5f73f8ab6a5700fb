/*
 * Takes back the director's last step on the undo shortcut, for as long as the component using the
 * hook is mounted.
 */
import { useEffect } from "react";
import { isAccelKey } from "../../browser/platform.ts";
import { takeBack } from "./cameraActions.ts";

/**
 * Sliders are left out: they have no text to undo, so the shortcut still works after one was
 * moved.
 */
const TEXT_FIELDS = "input:not([type=range]), textarea, [contenteditable]";

function onKeyDown(event: KeyboardEvent): void {
  if (!isAccelKey(event) || event.shiftKey || event.key.toLowerCase() !== "z") return;
  // They have their own.
  if (event.target instanceof Element && event.target.closest(TEXT_FIELDS)) return;
  event.preventDefault();
  takeBack();
}

export function useUndoKey(): void {
  useEffect(() => {
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, []);
}
