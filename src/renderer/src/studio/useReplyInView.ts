import { type RefObject, useEffect, useRef } from "react";
import type { StoredReply } from "./promptRun.ts";

/** For the box of a reply: a new one is shown from its beginning. */
export function useReplyInView(reply: StoredReply | null): RefObject<HTMLDivElement | null> {
  const box = useRef<HTMLDivElement>(null);
  const sessionId = reply?.sessionId;
  const seen = useRef(sessionId);
  useEffect(() => {
    if (sessionId && sessionId !== seen.current) box.current?.scrollIntoView();
    seen.current = sessionId;
  }, [sessionId]);
  return box;
}
