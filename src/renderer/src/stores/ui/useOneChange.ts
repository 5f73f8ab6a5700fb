import { useRef } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import { useToast } from "./ui.ts";

/** Sends one change at a time, whatever is pressed meanwhile, and tells a failure. */
export function useOneChange(): (send: () => Promise<unknown>) => Promise<void> {
  const isBusy = useRef(false);
  const toast = useToast();
  return async (send) => {
    if (isBusy.current) return;
    isBusy.current = true;
    await send().catch((error) => toast(messageOf(error), "error"));
    isBusy.current = false;
  };
}
