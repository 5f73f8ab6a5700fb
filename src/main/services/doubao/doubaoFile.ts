import { applyPatch } from "../../../shared/patch.ts";
import {
  flag,
  id,
  list,
  number,
  optional,
  readAs,
  record,
  type TypeOf,
  text,
} from "../../../shared/shape.ts";
import {
  type DoubaoConfig,
  doubaoAccountStatus,
  doubaoConfig,
} from "../../../shared/types/doubao.ts";
import { createStore, type IfNotStored } from "../../base/store.ts";
import { cookiesAsTheyAre, sealClearCookie } from "./cookies.ts";

/** An account as the file holds it. Its cookie never leaves the core. */
const accountRecord = record({
  id: id(),
  name: text(),
  /** Base64; empty when the cookie lives in memory only. */
  cookieEnc: text(),
  encrypted: flag(),
  enabled: flag(true),
  status: doubaoAccountStatus,
  error: optional(text()),
  quotaUsedToday: number(),
  /** The local day to which that count belongs. */
  quotaDate: text(),
  lastUsedAt: optional(text()),
});
export interface DoubaoAccountRecord extends TypeOf<typeof accountRecord> {}

const doubaoFile = record({
  config: doubaoConfig,
  /** In the order in which they were added. */
  accounts: list(accountRecord),
});
type DoubaoFile = TypeOf<typeof doubaoFile>;

const store = createStore({
  name: "doubao.json",
  title: "豆包账号和设置",
  shape: doubaoFile,
  open(stored) {
    const file = stored ?? (readAs(doubaoFile, {})?.value as DoubaoFile);
    return { ...file, accounts: file.accounts.map(sealClearCookie) };
  },
  close: (file) => file,
  secretFields: ["cookieEnc"],
});

export function getDoubaoConfig(): DoubaoConfig {
  return { ...store.get().config };
}

export function setDoubaoConfig(patch?: Partial<DoubaoConfig>): DoubaoConfig {
  store.change("fail", (file) => ({ ...file, config: applyPatch(file.config, patch) }));
  return getDoubaoConfig();
}

export function accountRecords(): readonly DoubaoAccountRecord[] {
  return store.get().accounts;
}

export function changeAccounts(
  ifNotStored: IfNotStored,
  change: (accounts: DoubaoAccountRecord[]) => DoubaoAccountRecord[],
): void {
  const takeBack = cookiesAsTheyAre();
  try {
    store.change(ifNotStored, (file) => ({ ...file, accounts: change(file.accounts) }));
  } catch (error) {
    takeBack();
    throw error;
  }
}

/** Changes the account as it is now; one that was removed meanwhile stays away. */
export function changeAccount(
  ifNotStored: IfNotStored,
  id: string,
  change: (account: DoubaoAccountRecord) => DoubaoAccountRecord,
): void {
  changeAccounts(ifNotStored, (accounts) =>
    accounts.map((account) => (account.id === id ? change(account) : account)),
  );
}
