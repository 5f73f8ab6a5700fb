import {
  type ChatAnswer,
  type ChatMessage,
  type ChatRequest,
  REPLY_STOPPED,
  type Session,
} from "../../../../shared/types/session.ts";
import { db, hasStoredSessions, setActiveSession } from "../frame/db.ts";
import { pushTo } from "../frame/push.ts";
import { now, wait, waitAbout } from "../frame/time.ts";
import { uid } from "../frame/uid.ts";
import { makeChatReply } from "./replies.ts";

/** The sessions whose reply is to end now. */
const stopping = new Set<string>();

export async function stopReply(sessionId: string): Promise<boolean> {
  const status = db.sessions.find(({ id }) => id === sessionId)?.status;
  if (status !== "thinking" && status !== "streaming") return false;
  stopping.add(sessionId);
  return true;
}

/** Answers before the reply: it comes as pushes. */
export async function chat({ sessionId, content }: ChatRequest): Promise<ChatAnswer> {
  const message: ChatMessage = { id: uid("msg"), role: "user", content, createdAt: now() };
  const changed = changeSession(sessionId, ({ messages }) => ({
    status: "thinking",
    messages: [...messages, message],
  }));
  if (!changed) return { ok: false, error: "会话不存在" };
  setActiveSession(sessionId);
  void (db.settings.streaming
    ? streamChatReply(sessionId, content)
    : wait(400).then(() => replyAtOnce(sessionId, content)));
  return { ok: true };
}

async function streamChatReply(sessionId: string, userContent: string): Promise<void> {
  const reply = await thinkOf(sessionId, userContent);
  if (reply === null) return;
  const messageId = uid("msg");
  changeSession(sessionId, () => ({ status: "streaming" }));
  let at = 0;
  while (at < reply.length && !stopping.has(sessionId)) {
    const length = 2 + Math.floor(4 * Math.random());
    pushTo("chatDelta", { sessionId, messageId, delta: reply.slice(at, at + length) });
    at += length;
    await waitAbout(28, 38);
  }
  finish(sessionId, messageId, reply.slice(0, at));
}

async function replyAtOnce(sessionId: string, userContent: string): Promise<void> {
  const reply = await thinkOf(sessionId, userContent);
  if (reply !== null) finish(sessionId, uid("msg"), reply);
}

/** Null when the session was removed meanwhile. */
async function thinkOf(sessionId: string, userContent: string): Promise<string | null> {
  await waitAbout(260, 240);
  const session = db.sessions.find(({ id }) => id === sessionId);
  return session ? makeChatReply(userContent, session) : null;
}

function finish(sessionId: string, id: string, content: string): void {
  const stopped = stopping.delete(sessionId) && { error: REPLY_STOPPED, stopped: true };
  const message: ChatMessage = {
    id,
    role: "assistant",
    content: content || REPLY_STOPPED,
    createdAt: now(),
    ...stopped,
  };
  const changed = changeSession(sessionId, ({ messages }) => ({
    status: "idle",
    updatedAt: message.createdAt,
    messages: [...messages, message],
  }));
  if (changed) pushTo("chatDone", { sessionId, message, ...(stopped && { error: REPLY_STOPPED }) });
}

/** The changed session; nothing when it has gone. */
export function changeSession(
  id: string,
  change: (session: Session) => Partial<Session>,
): Session | undefined {
  const { sessions } = db;
  const session = sessions.find((candidate) => candidate.id === id);
  if (!session) return undefined;
  Object.assign(session, { updatedAt: now() }, change(session));
  db.sessions = sessions;
  return session;
}

/** A page that was ended by force left its replies unfinished: nobody writes them any more. */
export function closeUnfinishedReplies(): void {
  if (!hasStoredSessions()) return;
  const { sessions } = db;
  if (sessions.every(({ status }) => status === "idle")) return;
  db.sessions = sessions.map((session) => ({ ...session, status: "idle" }));
}
