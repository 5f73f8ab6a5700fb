import { randomUUID } from "node:crypto";
import { titleWith, withMessage } from "../../../shared/chatMessages.ts";
import { newestFirst } from "../../../shared/newestFirst.ts";
import { list, record, text } from "../../../shared/shape.ts";
import {
  type ChatMessage,
  DEFAULT_TITLE,
  type Session,
  type SessionBrief,
  type SessionInit,
  type SessionStatus,
  sessionBrief,
  session as sessionShape,
} from "../../../shared/types/session.ts";
import { getSessionsFile } from "../../base/dataFolder.ts";
import { fileVersion } from "../../base/files.ts";
import { handle } from "../../base/handlers.ts";
import { createLargeStore } from "../../base/largeStore.ts";
import { removeChatPictures } from "../../base/pictures.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";
import { createStore } from "../../base/store.ts";
import { withPicturesInFiles } from "./chatPictures.ts";
import { dropRepliesLeft, type ReplyLeft, repliesLeft } from "./repliesLeft.ts";

// Records in the cache are replaced, never changed in place: the store knows what it wrote of each, the
// bridge what it sent. Whoever asks for one gets a copy.
const store = createLargeStore({
  name: "sessions.json",
  title: "会话记录",
  shape: list(sessionShape),
  open: (stored): Session[] => stored ?? [],
  close: (sessions) => sessions,
  delayMs: 300,
});

/** What lists show: a year of conversations needn't be read for them. */
const briefStore = createStore({
  name: "session-list.json",
  shape: record({ version: text(), briefs: list(sessionBrief) }),
  open: (stored) => stored ?? { version: "", briefs: [] },
  close: (stored) => stored,
});

const state = runState(() => ({ isRead: false }));

export function registerSessionsIpc(): void {
  onQuit(storeBriefs);
  handle("sessions", {
    list: listSessions,
    briefs: listBriefs,
    get: getSession,
    create: createSession,
    remove: removeSession,
    rename: renameSession,
    setProject: setSessionProject,
  });
}

/** At the first time the chats get what a killed program has left of its replies. */
async function read(): Promise<void> {
  await store.read();
  const current = state();
  if (current.isRead) return;
  current.isRead = true;
  const left = repliesLeft();
  if (left.length === 0) return;
  store.changeSoon((sessions) => left.reduce(withReplyLeft, sessions));
  void store.stored().then(() => dropRepliesLeft(left));
}

function withReplyLeft(sessions: Session[], { sessionId, question, reply }: ReplyLeft): Session[] {
  return withChange(sessions, sessionId, (session) => {
    const { messages } = session;
    const has = (message: ChatMessage) => messages.some(({ id }) => id === message.id);
    if (has(reply)) return session;
    const asked = has(question) ? messages : [...messages, question];
    return { ...session, status: "idle", messages: withMessage(asked, reply) };
  });
}

function briefOf({ messages, ...session }: Session): SessionBrief {
  return { ...session, messageCount: messages.length };
}

async function listBriefs(): Promise<SessionBrief[]> {
  const reading = read();
  const { version, briefs } = briefStore.get();
  const isNewest = version && version === fileVersion(getSessionsFile());
  if (!store.inFile() && isNewest && repliesLeft().length === 0) return briefs;
  await reading;
  // The program may end without a last word.
  void storeBriefs();
  return briefsOf(store.get());
}

async function storeBriefs(): Promise<void> {
  await store.stored();
  const { record: sessions, version } = store.inFile() ?? {};
  if (!sessions || !version || version === briefStore.get().version) return;
  briefStore.change("ignore", () => ({ version, briefs: briefsOf(sessions) }));
}

function briefsOf(sessions: Session[]): SessionBrief[] {
  return sessions.toSorted(newestFirst).map(briefOf);
}

export async function listSessions(): Promise<Session[]> {
  await read();
  return store.get().toSorted(newestFirst);
}

export async function getSession(id: string): Promise<Session | null> {
  await read();
  await movePicturesOut(id);
  return structuredClone(find(id) ?? null);
}

/** Chats of earlier versions have them in their replies. */
async function movePicturesOut(id: string): Promise<void> {
  const contents = new Map<string, string>();
  for (const { id: messageId, role, content } of find(id)?.messages ?? []) {
    const text = role === "assistant" ? await withPicturesInFiles(content, id) : content;
    if (text !== content) contents.set(messageId, text);
  }
  if (contents.size === 0) return;
  store.changeSoon((sessions) =>
    withChange(sessions, id, (session) => ({
      ...session,
      messages: session.messages.map((message) => ({
        ...message,
        content: contents.get(message.id) ?? message.content,
      })),
    })),
  );
}

export async function createSession(init: SessionInit = {}): Promise<Session> {
  await read();
  const session = newSession(randomUUID(), {
    title: init.title?.trim() || DEFAULT_TITLE,
    projectId: init.projectId ?? null,
  });
  await store.change((sessions) => [session, ...sessions]);
  return structuredClone(session);
}

export async function removeSession(id: string): Promise<void> {
  await read();
  await store.change((sessions) => sessions.filter((session) => session.id !== id));
  // What another program holds only takes up room.
  await removeChatPictures(id).catch((error) => console.error("[sessions] 图片没有删除", error));
}

export function renameSession(id: string, title: string): Promise<Session> {
  return changeSession(id, (session) => ({ title: title.trim() || session.title }));
}

export function setSessionProject(id: string, projectId: string | null): Promise<Session> {
  return changeSession(id, () => ({ projectId }));
}

/** A session removed while its reply was on the way comes back with that reply. */
export async function appendMessage(sessionId: string, message: ChatMessage): Promise<Session> {
  const added = structuredClone(message);
  const updatedAt = now();
  store.changeSoon((sessions) =>
    sessions.some(({ id }) => id === sessionId)
      ? withChange(sessions, sessionId, (session) => withAdded(session, added, updatedAt))
      : [{ ...newSession(sessionId), messages: [added] }, ...sessions],
  );
  return structuredClone(existing(sessionId));
}

export async function updateSessionStatus(id: string, status: SessionStatus): Promise<void> {
  if (!find(id)) return;
  store.changeSoon((sessions) => withChange(sessions, id, (session) => ({ ...session, status })));
}

/** Settles when the disk has everything that was said so far, or has refused it. */
export function sessionsStored(): Promise<void> {
  return store.stored();
}

function withAdded(session: Session, message: ChatMessage, updatedAt: string): Session {
  return {
    ...session,
    title: titleWith(session, message),
    updatedAt,
    messages: withMessage(session.messages, message),
  };
}

function now(): string {
  return new Date().toISOString();
}

function newSession(
  id: string,
  { title = DEFAULT_TITLE, projectId = null }: SessionInit = {},
): Session {
  const createdAt = now();
  return { id, title, projectId, createdAt, updatedAt: createdAt, status: "idle", messages: [] };
}

function find(id: string): Session | undefined {
  return store.get().find((session) => session.id === id);
}

function existing(id: string): Session {
  const session = find(id);
  if (!session) throw new Error("会话不存在");
  return session;
}

function withChange(
  sessions: Session[],
  id: string,
  change: (session: Session) => Session,
): Session[] {
  return sessions.map((session) => (session.id === id ? change(session) : session));
}

async function changeSession(
  id: string,
  fields: (session: Session) => Partial<Session>,
): Promise<Session> {
  await read();
  existing(id);
  const updatedAt = now();
  const stored = store.change((sessions) =>
    withChange(sessions, id, (session) => ({ ...session, ...fields(session), updatedAt })),
  );
  const changed = structuredClone(existing(id));
  await stored;
  return changed;
}
