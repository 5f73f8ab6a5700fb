import { isRecord } from "../../../shared/isRecord.ts";
import { EXPIRED_MESSAGE } from "../../../shared/loginExpired.ts";
import type { AccountUser } from "../../../shared/types/account.ts";
import { asRecord } from "../../base/asRecord.ts";
import { GatewayError, localize, loginExpired } from "./gatewayErrors.ts";
import { requestJson } from "./gatewayRequest.ts";
import { num, str } from "./gatewayValues.ts";
import { isRefusal } from "./renewal.ts";
import {
  type AccountSession,
  clearSession,
  loadSession,
  signInMark,
  updateSessionUser,
} from "./session.ts";

export interface SelfRecord {
  user: AccountUser;
  /** The gateway's record, which holds the quota too. */
  raw: Record<string, unknown>;
}

/** Asks the gateway who is signed in, and keeps what it says. */
export async function fetchSelf(): Promise<SelfRecord> {
  const mark = signInMark();
  const { status, payload, message, data } = await requestJson("/api/user/self", { auth: true });
  if (isRefusal(status, asRecord(payload))) {
    throw new GatewayError(localize(message) || EXPIRED_MESSAGE, "auth", status);
  }
  if (signInMark() !== mark) throw loginExpired();
  const user = isRecord(data) && mapUser(data, loadSession());
  if (!user || !num(data.id)) {
    throw new GatewayError("无法读取账号信息，请稍后重试", "http", status);
  }
  updateSessionUser(user);
  return { user, raw: data };
}

/** Ends the login only when the gateway refuses it: no answer, or one of somebody else's, costs
 * nobody the login. */
export async function checkLogin(): Promise<void> {
  const mark = signInMark();
  try {
    await fetchSelf();
  } catch (error) {
    if (!(error instanceof GatewayError)) throw error;
    if (error.kind === "auth" && signInMark() === mark) clearSession();
  }
}

export function mapUser(
  record: Record<string, unknown>,
  known?: Pick<AccountSession, "userId" | keyof Omit<AccountUser, "id">>,
): AccountUser {
  const username = str(record.username, known?.username);
  return {
    id: num(record.id, known?.userId),
    username,
    displayName: str(record.display_name, known?.displayName || username),
    role: num(record.role, known?.role ?? 1),
    status: num(record.status, known?.status ?? 1),
    group: str(record.group, known?.group ?? "default"),
  };
}
