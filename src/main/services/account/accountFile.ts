import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { isRecord } from "../../../shared/isRecord.ts";
import type { GatewayInfo } from "../../../shared/types/account.ts";
import { asText } from "../../base/asText.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { readJsonFile, toJson, writeFileAtomic } from "../../base/files.ts";

const ACCOUNT_FILE_NAME = "account.json";

export interface AccountFile {
  version: 1;
  /** False in files of earlier versions, whose payload is Base64 alone. */
  encrypted: boolean;
  /** The remembered login; empty without one. */
  payload: string;
  /** What the gateway told of itself when it last answered. */
  gateway: GatewayInfo | null;
  updatedAt: string;
}

export function accountFilePath(): string {
  return join(getDataDir(), ACCOUNT_FILE_NAME);
}

export function readAccountFile(): AccountFile | undefined {
  const file = readJsonFile(accountFilePath());
  if (file.state !== "read" || !isRecord(file.value)) return undefined;
  const { encrypted, payload, gateway, updatedAt } = file.value;
  return {
    version: 1,
    encrypted: encrypted === true,
    payload: asText(payload),
    // Only this module writes the file.
    gateway: isRecord(gateway) ? (gateway as unknown as GatewayInfo) : null,
    updatedAt: asText(updatedAt),
  };
}

/** Changes some fields. The login in memory stays good when the writing fails. */
export function patchAccountFile(
  patch: Partial<Pick<AccountFile, "encrypted" | "payload" | "gateway">>,
): void {
  const next: AccountFile = {
    ...(readAccountFile() ?? { version: 1, encrypted: false, payload: "", gateway: null }),
    ...patch,
    updatedAt: new Date().toISOString(),
  };
  try {
    writeFileAtomic(accountFilePath(), toJson(next));
  } catch (error) {
    console.error("[account] account.json 写入失败：", error);
  }
}

export function loadGateway(): GatewayInfo | null {
  return readAccountFile()?.gateway ?? null;
}

export function saveGateway(info: GatewayInfo): void {
  if (!isDeepStrictEqual(loadGateway(), info)) patchAccountFile({ gateway: info });
}
