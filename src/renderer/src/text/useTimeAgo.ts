import { useSyncExternalStore } from "react";
import { timeAgo } from "./format.ts";

const MINUTE = 60_000;

function everyMinute(redraw: () => void): () => void {
  const timer = setInterval(redraw, MINUTE);
  return () => clearInterval(timer);
}

const thisMinute = () => Math.floor(Date.now() / MINUTE);

/** `timeAgo` for the screen: what shows it is drawn again as the time grows older. */
export function useTimeAgo(): typeof timeAgo {
  useSyncExternalStore(everyMinute, thisMinute, thisMinute);
  return timeAgo;
}
