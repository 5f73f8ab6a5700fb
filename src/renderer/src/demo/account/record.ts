import { EXPIRED_MESSAGE } from "../../../../shared/loginExpired.ts";
import type { GatewayToken } from "../../../../shared/types/account.ts";
import { readJson, writeJson } from "../frame/storage.ts";

const K_ACCOUNT = "tm.account.demo";

/** The one account of the preview. */
export interface DemoAccountRecord {
  loggedIn: boolean;
  username: string;
  /** Stays that of the first sign-in. */
  displayName: string;
  group: string;
  quota: number;
  usedQuota: number;
  requestCount: number;
  loginAt: string | null;
  /** The id of the next token. */
  seq: number;
  /** Oldest first. */
  tokens: GatewayToken[];
}

export function demoAccount(): DemoAccountRecord {
  const stored = readJson<DemoAccountRecord | null>(K_ACCOUNT, null);
  if (stored) return stored;
  const first: DemoAccountRecord = {
    loggedIn: false,
    username: "",
    displayName: "",
    group: "default",
    quota: 0,
    usedQuota: 0,
    requestCount: 0,
    loginAt: null,
    seq: 1,
    tokens: [],
  };
  saveDemoAccount(first);
  return first;
}

export function saveDemoAccount(record: DemoAccountRecord): void {
  writeJson(K_ACCOUNT, record);
}

export function demoLoggedAccount(): DemoAccountRecord {
  const record = demoAccount();
  if (!record.loggedIn) throw new Error(EXPIRED_MESSAGE);
  return record;
}
