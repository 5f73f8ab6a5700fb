import { newMessageId, titleWith, withMessage } from "../../../../shared/chatMessages.ts";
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
import { studioReply } from "../studios/studioReply.ts";
import { makeChatReply } from "./replies.ts";

/** Longer replies come faster: nobody watches a sample for minutes. */
const WATCHED_LENGTH = 600;

/** The sessions whose reply is to end now. */
const stopping = new Set<string>();

export async function stopReply(sessionId: string): Promise<boolean> {
  const status = db.sessions.find(({ id }) => id === sessionId)?.status;
  if (status !== "thinking" && status !== "streaming") return false;
  stopping.add(sessionId);
  return true;
}

/** Answers before the reply: it comes as pushes. */
export async function chat(request: ChatRequest): Promise<ChatAnswer> {
  const { sessionId, id = newMessageId(), ...said } = request;
  const message: ChatMessage = { ...said, id, role: "user", createdAt: now() };
  const changed = changeSession(sessionId, ({ title, messages }) => ({
    title: titleWith({ title }, message),
    status: "thinking",
    messages: [...messages, message],
  }));
  if (!changed) return { ok: false, error: "会话不存在" };
  setActiveSession(sessionId);
  void (db.settings.streaming
    ? streamChatReply(sessionId, message)
    : wait(400).then(() => replyAtOnce(sessionId, message)));
  return { ok: true };
}

async function streamChatReply(sessionId: string, asked: ChatMessage): Promise<void> {
  const reply = await thinkOf(sessionId, asked);
  if (reply === null) return;
  const messageId = newMessageId();
  changeSession(sessionId, () => ({ status: "streaming" }));
  const pace = Math.ceil(reply.length / WATCHED_LENGTH);
  let at = 0;
  while (at < reply.length && !stopping.has(sessionId)) {
    // A hidden page's timers come once a second.
    const length = document.hidden ? reply.length : pace * (2 + Math.floor(4 * Math.random()));
    const delta = reply.slice(at, at + length);
    pushTo("chatDelta", { sessionId, messageId, replyTo: asked.id, delta });
    at += length;
    await waitAbout(28, 38);
  }
  finish(sessionId, asked, messageId, reply.slice(0, at));
}

async function replyAtOnce(sessionId: string, asked: ChatMessage): Promise<void> {
  const reply = await thinkOf(sessionId, asked);
  if (reply !== null) finish(sessionId, asked, newMessageId(), reply);
}

/** Null when the session was removed meanwhile. */
async function thinkOf(sessionId: string, asked: ChatMessage): Promise<string | null> {
  await waitAbout(260, 240);
  const session = db.sessions.find(({ id }) => id === sessionId);
  if (!session) return null;
  return (asked.oneShot && studioReply(asked.content)) || makeChatReply(asked.content, session);
}

function finish(sessionId: string, asked: ChatMessage, id: string, content: string): void {
  const stopped = stopping.delete(sessionId) && { error: REPLY_STOPPED, stopped: true };
  const message: ChatMessage = {
    id,
    role: "assistant",
    replyTo: asked.id,
    content: content || REPLY_STOPPED,
    createdAt: now(),
    ...stopped,
  };
  const changed = changeSession(sessionId, ({ messages }) => ({
    status: "idle",
    updatedAt: message.createdAt,
    messages: withMessage(messages, message),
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
