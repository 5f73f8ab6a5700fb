import { type RefObject, useEffect, useRef } from "react";
import type { KeptReply } from "./promptRun.ts";

/** For the box of a reply: a new one is shown from its beginning. */
export function useReplyInView(reply: KeptReply | null): RefObject<HTMLDivElement | null> {
  const box = useRef<HTMLDivElement>(null);
  const seen = useRef(reply);
  useEffect(() => {
    if (reply && reply !== seen.current) box.current?.scrollIntoView();
    seen.current = reply;
  }, [reply]);
  return box;
}
