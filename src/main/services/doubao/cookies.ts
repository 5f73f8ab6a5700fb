import { runState } from "../../base/runState.ts";
import { open, seal } from "../../base/secrets.ts";
import { SHORTEST_PART } from "../../base/withoutSecrets.ts";
import type { DoubaoAccountRecord } from "./doubaoFile.ts";

/** By account id: the cookies that the system can't seal. They last until the core ends. */
const inMemory = runState(() => new Map<string, string>());

export function withCookie(account: DoubaoAccountRecord, cookie: string): DoubaoAccountRecord {
  const sealed = seal(cookie);
  if (sealed === null) inMemory().set(account.id, cookie);
  else inMemory().delete(account.id);
  return { ...account, cookieEnc: sealed ?? "", encrypted: sealed !== null };
}

/** Empty when the account has none, or none that this system can open. */
export function readCookie({ id, cookieEnc, encrypted }: DoubaoAccountRecord): string {
  const cookie = inMemory().get(id);
  if (cookie !== undefined) return cookie;
  if (encrypted) return open(cookieEnc) ?? "";
  return Buffer.from(cookieEnc, "base64").toString("utf8");
}

/** Files of earlier versions hold cookies in the clear; none is written back so. */
export function sealClearCookie(account: DoubaoAccountRecord): DoubaoAccountRecord {
  const isClear = !account.encrypted && account.cookieEnc !== "";
  return isClear ? withCookie(account, readCookie(account)) : account;
}

export function forgetCookie(accountId: string): void {
  inMemory().delete(accountId);
}

/** Brings those cookies back that a change replaced which then failed. */
export function cookiesAsTheyAre(): () => void {
  const cookies = inMemory();
  const known = [...cookies];
  return () => {
    cookies.clear();
    for (const [id, cookie] of known) cookies.set(id, cookie);
  };
}

/** What the UI may show of a cookie. */
export function maskCookie(cookie: string): string {
  if (cookie.length <= 12) return cookie && "****";
  return `${cookie.slice(0, 6)}…${cookie.slice(-4)}`;
}

/** The cookie and each value in it: an answer may quote any of them. */
export function secretsIn(cookie: string): string[] {
  const values = cookie.split(";").map((pair) => pair.slice(pair.indexOf("=") + 1).trim());
  return [cookie, ...values.filter((value) => value.length >= SHORTEST_PART)];
}
