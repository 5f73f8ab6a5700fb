import { randomUUID } from "node:crypto";
import { isRecord } from "../../../shared/isRecord.ts";
import { collapseBlanks, cutText } from "../../../shared/text.ts";
import type {
  ChatMessage,
  Session,
  SessionInit,
  SessionStatus,
} from "../../../shared/types/session.ts";
import { getSessionsFile } from "../../base/dataFolder.ts";
import { delayedWrite, storeFile } from "../../base/files.ts";
import { handle } from "../../base/handlers.ts";
import { newestFirst } from "../../base/newestFirst.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";
import { completeSession, DEFAULT_TITLE } from "./completeSession.ts";

const WRITE_DELAY_MS = 300;
const TITLE_LENGTH = 24;

// Records in the cache are replaced, never changed in place: the bridge knows a listed one again.
// Whoever asks for one gets a copy.
const state = runState(() => ({
  sessions: null as Session[] | null,
  file: storeFile(getSessionsFile, Array.isArray, "[sessions] 写入失败:"),
  write: delayedWrite(WRITE_DELAY_MS, writeSessions),
}));

export function registerSessionsIpc(): void {
  handle("sessions", {
    list: listSessions,
    get: getSession,
    create: createSession,
    remove: removeSession,
    rename: renameSession,
    setProject: setSessionProject,
  });
  onQuit(flushSessionsNow);
}

export async function listSessions(): Promise<Session[]> {
  return load().toSorted(newestFirst);
}

export async function getSession(id: string): Promise<Session | null> {
  return structuredClone(find(id) ?? null);
}

export async function createSession(init: SessionInit = {}): Promise<Session> {
  const session = newSession(randomUUID(), {
    title: init.title?.trim() || DEFAULT_TITLE,
    projectId: init.projectId ?? null,
  });
  return add(session);
}

export async function removeSession(id: string): Promise<void> {
  save(load().filter((session) => session.id !== id));
}

export async function renameSession(id: string, title: string): Promise<Session> {
  const session = findOrFail(id);
  return change(session, { title: title.trim() || session.title, updatedAt: now() });
}

export async function setSessionProject(id: string, projectId: string | null): Promise<Session> {
  return change(findOrFail(id), { projectId, updatedAt: now() });
}

/** A session removed while its reply was on the way comes back with that reply. */
export async function appendMessage(sessionId: string, message: ChatMessage): Promise<Session> {
  const session = find(sessionId);
  if (!session) return add({ ...newSession(sessionId), messages: [structuredClone(message)] });
  const namesSession = session.title === DEFAULT_TITLE && message.role === "user";
  return change(session, {
    title: namesSession ? titleFrom(message.content) : session.title,
    updatedAt: now(),
    messages: [...session.messages, structuredClone(message)],
  });
}

export async function updateSessionStatus(id: string, status: SessionStatus): Promise<void> {
  const session = find(id);
  if (session) replace({ ...session, status });
}

export function flushSessionsNow(): void {
  state().write.now();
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

function load(): Session[] {
  const memory = state();
  memory.sessions ??= (memory.file.read() ?? []).filter(isRecord).map(completeSession);
  return memory.sessions;
}

function find(id: string): Session | undefined {
  return load().find((session) => session.id === id);
}

function findOrFail(id: string): Session {
  const session = find(id);
  if (!session) throw new Error("会话不存在");
  return session;
}

function add(session: Session): Session {
  save([session, ...load()]);
  return structuredClone(session);
}

function change(session: Session, fields: Partial<Session>): Session {
  const changed = { ...session, ...fields };
  replace(changed);
  return structuredClone(changed);
}

function replace(changed: Session): void {
  save(load().map((session) => (session.id === changed.id ? changed : session)));
}

function save(sessions: Session[]): void {
  state().sessions = sessions;
  state().write.schedule();
}

function writeSessions(): void {
  const { sessions, file } = state();
  if (sessions) file.write(sessions);
}
