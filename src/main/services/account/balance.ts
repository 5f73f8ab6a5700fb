import type { BalanceInfo } from "../../../shared/types/account.ts";
import { loadGateway } from "./accountFile.ts";
import { DEFAULT_QUOTA_PER_UNIT, DEFAULT_USD_RATE } from "./gatewayBase.ts";
import { num, round, str } from "./gatewayValues.ts";
import { requireSession } from "./session.ts";
import { fetchSelf } from "./signedInUser.ts";

export async function accountBalance(): Promise<BalanceInfo> {
  requireSession();
  return toBalance((await fetchSelf()).raw);
}

/** The money of a user record. Yuan come from the unrounded dollars. */
export function toBalance(record: Record<string, unknown>): BalanceInfo {
  const gateway = loadGateway();
  const quotaPerUnit = num(gateway?.quotaPerUnit) || DEFAULT_QUOTA_PER_UNIT;
  const usdExchangeRate = num(gateway?.usdExchangeRate) || DEFAULT_USD_RATE;
  const quota = num(record.quota);
  const dollars = quota / quotaPerUnit;
  const email = str(record.email);
  return {
    quota,
    usedQuota: num(record.used_quota),
    requestCount: num(record.request_count),
    quotaPerUnit,
    usdExchangeRate,
    usdBalance: round(dollars),
    cnyBalance: round(dollars * usdExchangeRate),
    displayName: str(record.display_name, str(record.username)),
    group: str(record.group, "default"),
    ...(email && { email }),
  };
}
