import { join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import { DEFAULT_DOUBAO_CONFIG } from "../../../shared/newDoubaoTask.ts";
import { applyPatch } from "../../../shared/patch.ts";
import type { DoubaoAccountStatus, DoubaoConfig } from "../../../shared/types/doubao.ts";
import { asRecord, recordsIn } from "../../base/asRecord.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { storeFile } from "../../base/files.ts";
import { fillMissing } from "../../base/patch.ts";
import { runState } from "../../base/runState.ts";
import { sealClearCookie } from "./cookies.ts";

/** An account as the file holds it. Its cookie never leaves the core. */
export interface DoubaoAccountRecord {
  id: string;
  name: string;
  /** Base64; empty when the cookie lives in memory only. */
  cookieEnc: string;
  encrypted: boolean;
  enabled: boolean;
  status: DoubaoAccountStatus;
  error?: string;
  quotaUsedToday: number;
  /** The local day to which that count belongs. */
  quotaDate: string;
  lastUsedAt?: string;
}

interface DoubaoFile {
  config: DoubaoConfig;
  /** In the order in which they were added. */
  accounts: DoubaoAccountRecord[];
}

const BLANK_ACCOUNT: DoubaoAccountRecord = {
  id: "",
  name: "",
  cookieEnc: "",
  encrypted: false,
  enabled: true,
  status: "unknown",
  quotaUsedToday: 0,
  quotaDate: "",
};

const state = runState(() => ({
  data: null as DoubaoFile | null,
  file: storeFile(() => join(getDataDir(), "doubao.json"), isRecord, "[doubao] 配置写入失败"),
}));

function load(): DoubaoFile {
  const memory = state();
  if (!memory.data) {
    const { config, accounts } = memory.file.read() ?? {};
    memory.data = {
      config: applyPatch(DEFAULT_DOUBAO_CONFIG, asRecord(config)),
      accounts: recordsIn(accounts).map((account) =>
        fillMissing(account as unknown as DoubaoAccountRecord, BLANK_ACCOUNT),
      ),
    };
  }
  return memory.data;
}

function save(change: Partial<DoubaoFile>): void {
  const memory = state();
  const { config, accounts } = { ...load(), ...change };
  memory.data = { config, accounts: accounts.map(sealClearCookie) };
  memory.file.write({ ...memory.data });
}

export function getDoubaoConfig(): DoubaoConfig {
  return { ...load().config };
}

export function setDoubaoConfig(patch?: Partial<DoubaoConfig>): DoubaoConfig {
  save({ config: applyPatch(load().config, patch) });
  return getDoubaoConfig();
}

export function accountRecords(): readonly DoubaoAccountRecord[] {
  return load().accounts;
}

export function saveAccounts(accounts: readonly DoubaoAccountRecord[]): void {
  save({ accounts: [...accounts] });
}

/** Changes the account as it is now; one that was removed meanwhile stays away. */
export function changeAccount(
  id: string,
  change: (account: DoubaoAccountRecord) => DoubaoAccountRecord,
): void {
  saveAccounts(accountRecords().map((account) => (account.id === id ? change(account) : account)));
}
