import { REPLY_LEFT, REPLY_STOPPED } from "../../../shared/types/session.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";
import { sessionsStored } from "../../services/sessions/sessions.ts";

/** Why a reply ended that nothing was wrong with. */
export class ReplyStopped extends Error {}

interface ReplyUnderWay {
  sessionId: string;
  /** The message that it answers. */
  replyTo: string;
  stop: AbortController;
  ended: Promise<void>;
}

const state = runState(() => ({ replies: new Set<ReplyUnderWay>() }));

/** Does the work of one reply. The signal ends it early; the work then keeps what has come. */
export async function underWay(
  sessionId: string,
  replyTo: string,
  work: (signal: AbortSignal) => Promise<void>,
): Promise<void> {
  const { replies } = state();
  const stop = new AbortController();
  const reply = { sessionId, replyTo, stop, ended: work(stop.signal) };
  replies.add(reply);
  await reply.ended.finally(() => replies.delete(reply));
}

/** False when no reply was on its way. */
export function stopReply(sessionId: string, replyTo: string): boolean {
  const stopped = repliesIn(sessionId).filter((reply) => reply.replyTo === replyTo);
  for (const { stop } of stopped) stop.abort(new ReplyStopped(REPLY_STOPPED));
  return stopped.length > 0;
}

export function isLastReply(sessionId: string): boolean {
  return repliesIn(sessionId).length <= 1;
}

function repliesIn(sessionId: string): ReplyUnderWay[] {
  return [...state().replies].filter((reply) => reply.sessionId === sessionId);
}

/** What has come of a reply is the creator's, also when the program ends before it is whole. */
export function keepRepliesOnQuit(): void {
  onQuit(async () => {
    const replies = [...state().replies];
    for (const { stop } of replies) stop.abort(new ReplyStopped(REPLY_LEFT));
    await Promise.allSettled(replies.map(({ ended }) => ended));
    if (replies.length > 0) await sessionsStored();
  });
}
