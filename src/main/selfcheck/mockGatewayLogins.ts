/*
 * Keeps a mock gateway's logins in memory and hands out random credentials for them. Both kinds of
 * login share one map of cookies; the bearer kind adds a map of access tokens, and there the
 * cookie is for renewal and does not identify a request. Logging in fills the maps, later requests
 * are looked up in them by their headers, and renewing, logging out or expiring takes entries
 * away.
 */
import { randomBytes } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";

/** A gateway hands out a session cookie, or a short-lived access token with a cookie to renew it. */
export type LoginKind = "cookie" | "bearer";

export interface MockToken {
  id: number;
  name: string;
  key: string;
  status: number;
  remain_quota: number;
  unlimited_quota: boolean;
  expired_time: number;
  created_time: number;
}

export interface MockUser {
  id: number;
  username: string;
  password: string;
  quota: number;
  tokens: MockToken[];
}

/** What an answer hands over: its data and the cookies it sets. */
export interface Grant {
  data: Record<string, unknown>;
  cookies: string[];
}

export interface MockLogins {
  logIn(user: MockUser): Grant;
  /** Nothing when the request carries no login that holds. */
  userOf(headers: IncomingHttpHeaders): MockUser | undefined;
  /** A renewal cookie works once, where it is renewed too. */
  renew(headers: IncomingHttpHeaders): Grant | undefined;
  logOut(headers: IncomingHttpHeaders): void;
  /** Refuses every access token handed out so far. */
  expireAccess(): void;
}

const randomText = () => randomBytes(12).toString("hex");

/**
 * Picks the fields one by one, so the password and the tokens of the user stay out of the answer.
 */
export function userRecord({ id, username, quota }: MockUser): Record<string, unknown> {
  const counted = { quota, used_quota: 250_000, request_count: 3 };
  const rights = { role: 1, status: 1, group: "default" };
  return { id, username, display_name: username, email: "", ...rights, ...counted };
}

export function mockLogins(
  kind: LoginKind,
  accessSeconds: number,
  renewsCookie: boolean,
): MockLogins {
  /** By cookie pair. */
  const sessions = new Map<string, { user: MockUser; sid: string }>();
  // By the whole Authorization header, the word Bearer included, so a lookup needs no parsing.
  const access = new Map<string, MockUser>();

  // A renewal passes the old sid on, so the session keeps its identity while the token and the
  // cookie change.
  function grantAccess(user: MockUser, sid: string): Grant {
    const token = randomText();
    const cookie = `refresh=${randomText()}`;
    access.set(`Bearer ${token}`, user);
    sessions.set(cookie, { user, sid });
    // In whole seconds, not milliseconds. The client is told this moment, but the map keeps the
    // token until expireAccess clears it.
    const expiresAt = Math.floor(Date.now() / 1000) + accessSeconds;
    return {
      data: { access_token: token, access_expires_at: expiresAt, session: { sid } },
      cookies: [`${cookie}; Path=/; HttpOnly`],
    };
  }

  return {
    logIn(user) {
      if (kind === "bearer") {
        const { data, cookies } = grantAccess(user, randomText());
        return { data: { ...data, user: userRecord(user) }, cookies };
      }
      const cookie = `session=${randomText()}`;
      sessions.set(cookie, { user, sid: "" });
      return { data: userRecord(user), cookies: [`${cookie}; Path=/; HttpOnly`] };
    },
    userOf(headers) {
      if (kind === "bearer") return access.get(headers.authorization ?? "");
      const user = sessions.get(headers.cookie ?? "")?.user;
      // The cookie alone is not enough: the header must repeat the user's id as text, "7" for 7.
      return String(user?.id) === headers["new-api-user"] ? user : undefined;
    },
    renew(headers) {
      const cookie = headers.cookie ?? "";
      const session = sessions.get(cookie);
      if (!session || session.sid !== headers["x-auth-session"]) return undefined;
      const grant = grantAccess(session.user, session.sid);
      // The cookie that was sent stays in the map here, so it can renew again.
      if (!renewsCookie) return { ...grant, cookies: [] };
      sessions.delete(cookie);
      return grant;
    },
    // In the bearer kind, access tokens handed out before this still hold.
    logOut: (headers) => void sessions.delete(headers.cookie ?? ""),
    expireAccess: () => access.clear(),
  };
}
