import { usePushBridge } from "../stores/ui/ui.ts";

/** Draws nothing: holds the UI's subscription to the core's pushes. */
export function PushBridge() {
  usePushBridge();
  return null;
}
