import { randomUUID } from "node:crypto";
import { list, record, text } from "../../../shared/shape.ts";
import { collapseBlanks, cutText } from "../../../shared/text.ts";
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
import { newestFirst } from "../../base/newestFirst.ts";
import { onQuit } from "../../base/quit.ts";
import { createStore } from "../../base/store.ts";

const TITLE_LENGTH = 24;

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
const kept = createStore({
  name: "session-list.json",
  shape: record({ version: text(), briefs: list(sessionBrief) }),
  open: (stored) => stored ?? { version: "", briefs: [] },
  close: (stored) => stored,
});

export function registerSessionsIpc(): void {
  onQuit(keepBriefs);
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

function briefOf({ messages, ...session }: Session): SessionBrief {
  return { ...session, messageCount: messages.length };
}

async function listBriefs(): Promise<SessionBrief[]> {
  const reading = store.read();
  const { version, briefs } = kept.get();
  if (!store.inFile() && version && version === fileVersion(getSessionsFile())) return briefs;
  await reading;
  // The program may end without a last word.
  void keepBriefs();
  return briefsOf(store.get());
}

async function keepBriefs(): Promise<void> {
  await store.stored();
  const sessions = store.inFile();
  const version = fileVersion(getSessionsFile());
  if (!sessions || version === kept.get().version) return;
  kept.change("ignore", () => ({ version, briefs: briefsOf(sessions) }));
}

function briefsOf(sessions: Session[]): SessionBrief[] {
  return sessions.toSorted(newestFirst).map(briefOf);
}

export async function listSessions(): Promise<Session[]> {
  await store.read();
  return store.get().toSorted(newestFirst);
}

export async function getSession(id: string): Promise<Session | null> {
  await store.read();
  return structuredClone(find(id) ?? null);
}

export async function createSession(init: SessionInit = {}): Promise<Session> {
  await store.read();
  const session = newSession(randomUUID(), {
    title: init.title?.trim() || DEFAULT_TITLE,
    projectId: init.projectId ?? null,
  });
  await store.change((sessions) => [session, ...sessions]);
  return structuredClone(session);
}

export async function removeSession(id: string): Promise<void> {
  await store.change((sessions) => sessions.filter((session) => session.id !== id));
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
      ? withChange(sessions, sessionId, (session) => withMessage(session, added, updatedAt))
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

function withMessage(session: Session, message: ChatMessage, updatedAt: string): Session {
  const namesSession = session.title === DEFAULT_TITLE && message.role === "user";
  return {
    ...session,
    title: namesSession ? titleFrom(message.content) : session.title,
    updatedAt,
    messages: [...session.messages, message],
  };
}

function titleFrom(content: string): string {
  return collapseBlanks(cutText(content, TITLE_LENGTH));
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
  existing(id);
  const updatedAt = now();
  const stored = store.change((sessions) =>
    withChange(sessions, id, (session) => ({ ...session, ...fields(session), updatedAt })),
  );
  const changed = structuredClone(existing(id));
  await stored;
  return changed;
}
