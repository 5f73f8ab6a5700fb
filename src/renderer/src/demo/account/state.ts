import { BRAND } from "../../../../shared/brand.ts";
import { GATEWAY_CHANNEL_ID } from "../../../../shared/channels.ts";
import { maskKey } from "../../../../shared/maskKey.ts";
import type {
  AccountState,
  AccountUser,
  BalanceInfo,
  GatewayInfo,
  TopupOptions,
} from "../../../../shared/types/account.ts";
import { db } from "../frame/db.ts";
import { type DemoAccountRecord, demoAccount } from "./record.ts";

/** Quota units per US dollar. */
export const MOCK_QUOTA_PER_UNIT = 500_000;
/** Yuan per US dollar. */
const MOCK_USD_RATE = 7.3;

export function demoAccountState(): AccountState {
  const record = demoAccount();
  const channel = db.settings.providers.find(({ id }) => id === GATEWAY_CHANNEL_ID);
  const key = channel?.apiKey.trim() ?? "";
  return {
    loggedIn: record.loggedIn,
    user: record.loggedIn ? demoUser(record) : null,
    gateway: demoGateway(),
    baseUrl: BRAND.gatewayUrl,
    apiKeyBound: key !== "",
    apiKeyMasked: key ? maskKey(key) : null,
    loginAt: record.loginAt,
  };
}

export function demoUser({ username, displayName, group }: DemoAccountRecord): AccountUser {
  return { id: 1, username, displayName: displayName || username, role: 1, status: 1, group };
}

export function demoBalance(record: DemoAccountRecord): BalanceInfo {
  const dollars = record.quota / MOCK_QUOTA_PER_UNIT;
  return {
    quota: record.quota,
    usedQuota: record.usedQuota,
    requestCount: record.requestCount,
    quotaPerUnit: MOCK_QUOTA_PER_UNIT,
    usdExchangeRate: MOCK_USD_RATE,
    usdBalance: toFourPlaces(dollars),
    cnyBalance: toFourPlaces(dollars * MOCK_USD_RATE),
    displayName: record.displayName || record.username,
    group: record.group,
  };
}

function toFourPlaces(amount: number): number {
  return Math.round(amount * 10_000) / 10_000;
}

function demoGateway(): GatewayInfo {
  return {
    systemName: "砚羽网关",
    version: "v0.13.2",
    serverAddress: BRAND.gatewayUrl,
    workingBase: BRAND.gatewayUrl,
    quotaPerUnit: MOCK_QUOTA_PER_UNIT,
    usdExchangeRate: MOCK_USD_RATE,
    quotaDisplayType: "USD",
    displayInCurrency: true,
    enableDrawing: true,
    docsLink: `${BRAND.gatewayUrl}/doc`,
    topUpLink: `${BRAND.gatewayUrl}/console/topup`,
    emailVerification: false,
  };
}

export function demoTopupOptions(): TopupOptions {
  return {
    amountOptions: [10, 20, 50, 100, 200, 500],
    minTopup: 1,
    payMethods: [
      { name: "支付宝", type: "alipay" },
      { name: "微信", type: "wxpay" },
      { name: "自定义1", type: "custom1", minTopup: 50 },
    ],
    enableOnlineTopup: false,
    enableStripeTopup: false,
    enableCreemTopup: false,
    enableWaffoTopup: false,
  };
}
