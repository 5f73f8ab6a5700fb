import type { AccountUser } from "../../../shared/types/account.ts";
import { asRecord } from "../../base/asRecord.ts";
import { runState } from "../../base/runState.ts";
import { open, seal } from "../../base/secrets.ts";
import {
  type AccountFile,
  accountIsHeld,
  patchAccountFile,
  readAccountFile,
} from "./accountFile.ts";
import { loginExpired } from "./gatewayErrors.ts";
import { num } from "./gatewayValues.ts";

/** A login as the gateway handed it out. It never leaves the account service. */
export interface AccountSession {
  authMode: "cookie" | "bearer";
  /** The pair "session=…" of a cookie login; empty for a bearer login. */
  cookie: string;
  accessToken?: string;
  /** Unix seconds. */
  accessExpiresAt?: number;
  /** What renews the access token. */
  refreshCookie?: string;
  /** The gateway's own id of a bearer login. */
  sessionId?: string;
  userId: number;
  username: string;
  displayName: string;
  role: number;
  status: number;
  group: string;
  loginAt: string;
}

/** Stands for one sign-in, from its beginning until a sign-out or the next one. */
export type SignInMark = symbol;

const state = runState(() => ({
  session: undefined as AccountSession | undefined,
  /** The disk is asked for the login once a run. */
  loaded: false,
  mark: Symbol("sign-in"),
}));

/** Slow work notes the mark when it begins: what it brings counts only while the mark is the same. */
export function signInMark(): SignInMark {
  return state().mark;
}

export function loadSession(): AccountSession | undefined {
  const memory = state();
  if (!memory.loaded) {
    memory.session = readStoredSession();
    memory.loaded = !accountIsHeld();
  }
  return memory.session;
}

export function requireSession(): AccountSession {
  const session = loadSession();
  if (!session) throw loginExpired();
  return session;
}

/** Begins a sign-in. One that isn't remembered lasts for the run and replaces a remembered one. */
export function saveSession(session: AccountSession, remember: boolean): void {
  begin(session);
  if (remember) store(session);
  else forgetStored();
}

export function clearSession(): void {
  begin(undefined);
  forgetStored();
}

function begin(session: AccountSession | undefined): void {
  Object.assign(state(), { session, loaded: true, mark: Symbol("sign-in") });
}

/** Changes the login of a sign-in that goes on, on the disk too if it is remembered. */
export function updateSession(change: Partial<AccountSession>): void {
  const memory = state();
  if (!memory.session) return;
  memory.session = { ...memory.session, ...change };
  if (readAccountFile().payload) store(memory.session);
}

export function updateSessionUser({ id, displayName, ...user }: AccountUser): void {
  updateSession({ ...user, userId: id, displayName: displayName || user.username });
}

function store(session: AccountSession): void {
  const payload = seal(JSON.stringify(session));
  if (payload) patchAccountFile("tell", { payload, encrypted: true });
  else forgetStored();
}

function forgetStored(): void {
  if (readAccountFile().payload || accountIsHeld()) patchAccountFile("tell", { payload: "" });
}

function readStoredSession(): AccountSession | undefined {
  const file = readAccountFile();
  if (!file.payload) return undefined;
  try {
    return sanitizeSession(JSON.parse(openPayload(file) ?? "null"));
  } catch {
    // Not a login that this program wrote.
    return undefined;
  }
}

function openPayload({ payload, encrypted }: AccountFile): string | null {
  return encrypted ? open(payload) : Buffer.from(payload, "base64").toString("utf8");
}

function sanitizeSession(stored: unknown): AccountSession | undefined {
  const fields = asRecord(stored);
  const trimmed = (name: string) => text(fields[name])?.trim() || undefined;
  const username = text(fields.username) ?? "";
  const session: AccountSession = {
    authMode: fields.authMode === "bearer" ? "bearer" : "cookie",
    cookie: trimmed("cookie") ?? "",
    accessToken: trimmed("accessToken"),
    accessExpiresAt: num(fields.accessExpiresAt) || undefined,
    refreshCookie: text(fields.refreshCookie) || undefined,
    sessionId: text(fields.sessionId) || undefined,
    userId: num(fields.userId),
    username,
    displayName: text(fields.displayName) ?? username,
    role: num(fields.role ?? 1, 1),
    status: num(fields.status ?? 1, 1),
    group: text(fields.group) ?? "default",
    loginAt: text(fields.loginAt) ?? new Date().toISOString(),
  };
  const credential = session.authMode === "bearer" ? session.accessToken : session.cookie;
  return credential && session.userId > 0 ? session : undefined;
}

function text(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}
