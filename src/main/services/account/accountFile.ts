import { isDeepStrictEqual } from "node:util";
import { isRecord } from "../../../shared/isRecord.ts";
import { flag, list, orNull, record, type TypeOf, text } from "../../../shared/shape.ts";
import { type GatewayInfo, gatewayInfo } from "../../../shared/types/account.ts";
import { createStore, type IfNotStored } from "../../base/store.ts";

const accountFile = record({
  /** False in files of earlier versions, whose payload is Base64 alone. */
  encrypted: flag(),
  /** The remembered login; empty without one. */
  payload: text(),
  /** What the gateway told of itself when it last answered. */
  gateway: orNull(gatewayInfo),
  /** Addresses that may be sent secrets in the clear. Who signed in before anybody asked has agreed. */
  plainAgreed: list(text(), ({ record: { payload, gateway } }) =>
    payload && isRecord(gateway) ? [String(gateway.workingBase)] : [],
  ),
  updatedAt: text(),
});
export interface AccountFile extends TypeOf<typeof accountFile> {}

const NO_LOGIN: AccountFile = {
  encrypted: false,
  payload: "",
  gateway: null,
  plainAgreed: [],
  updatedAt: "",
};

const store = createStore({
  name: "account.json",
  title: "登录状态",
  shape: accountFile,
  open: (stored) => stored ?? NO_LOGIN,
  close: (file) => ({ version: 1, ...file }),
  secretFields: ["payload"],
});

export const readAccountFile = store.get;

/** Whether the login can't be known yet. */
export const accountIsHeld = store.isHeld;

/** Changes some fields. The login in memory stays good when the writing fails. */
export function patchAccountFile(
  ifNotStored: IfNotStored,
  patch: Partial<Pick<AccountFile, "encrypted" | "payload" | "gateway" | "plainAgreed">>,
): void {
  const updatedAt = new Date().toISOString();
  store.change(ifNotStored, (file) => ({ ...file, ...patch, updatedAt }));
}

export function loadGateway(): GatewayInfo | null {
  return store.get().gateway;
}

export function saveGateway(info: GatewayInfo): void {
  if (!isDeepStrictEqual(loadGateway(), info)) patchAccountFile("ignore", { gateway: info });
}
