import { randomInt } from "node:crypto";
import { setTimeout as pause } from "node:timers/promises";
import { GATEWAY_KEY_PREFIX } from "../../../shared/brand.ts";
import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import type { GatewayToken } from "../../../shared/types/account.ts";
import { asRecord } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { fetchWhole, getJson } from "../../base/http.ts";
import { isThisMachine } from "../../platform/system/proxy.ts";
import { getAccountState } from "../../services/account/accountState.ts";
import { accountBalance } from "../../services/account/balance.ts";
import { agreeToPlain } from "../../services/account/gatewayBase.ts";
import { accountApiKeySet } from "../../services/account/modelKey.ts";
import { accountLogin, accountLogout, accountRegister } from "../../services/account/signIn.ts";
import {
  accountTokenCreate,
  accountTokenDelete,
  accountTokens,
  accountTokenToggle,
} from "../../services/account/tokens.ts";
import {
  accountTopupCreate,
  accountTopupOptions,
  accountTopupRedeem,
} from "../../services/account/topup.ts";
import { getSettings } from "../../services/settings/settings.ts";
import { check } from "../check.ts";
import { keepingSettings } from "../keepingSettings.ts";
import { MOCK_REDEEM_CODE, type MockGateway, startMockGateway } from "../mockGateway.ts";
import { connectorChecks } from "./connector.ts";
import { feedChecks } from "./gatewayFeeds.ts";
import { workspaceChecks } from "./workspace.ts";

const PROBE_LIMIT_MS = 1_000;
const PROBE_PAUSE_MS = 200;

/** The account with its money and keys, and what a bound key opens. */
export async function accountSmoke(): Promise<void> {
  const ownBase = process.env.TM_GATEWAY_BASE;
  const gateway = await startStandIn(ownBase);
  const base = ownBase || gateway?.origin || "";
  // The account service asks this address alone.
  process.env.TM_GATEWAY_BASE = base;
  try {
    await waitForGateway(base);
    // The accounts are made up.
    await agreeToPlain(base);
    await keepingSettings(
      ["providers", "activeProviderId", "activeModel", "updateFeedUrl", "styleFeedUrl"],
      async () => {
        await accountChecks(base);
        await feedChecks(base);
        await connectorChecks();
        await workspaceChecks();
      },
    );
  } finally {
    await gateway?.close();
  }
}

/** Answers at the address that the environment names, unless that is another machine's or taken. */
async function startStandIn(ownBase: string | undefined): Promise<MockGateway | undefined> {
  if (!ownBase) return startMockGateway();
  const { hostname, port } = new URL(ownBase);
  if (!isThisMachine(hostname) || !port) return undefined;
  return startMockGateway({ port: Number(port) }).catch(() => undefined);
}

async function waitForGateway(base: string, limitMs = 8_000): Promise<void> {
  const giveUpAt = Date.now() + limitMs;
  for (;;) {
    const answer = await fetchWhole(`${base}/api/status`, PROBE_LIMIT_MS).catch(() => undefined);
    if (answer?.ok) return;
    if (Date.now() > giveUpAt) throw new Error("mock 网关启动超时");
    await pause(PROBE_PAUSE_MS);
  }
}

async function accountChecks(base: string): Promise<void> {
  await signInChecks(base);
  const before = await accountBalance();
  const isFirstBalance =
    Math.abs(before.usdBalance - 5) < 0.01 && Math.abs(before.cnyBalance - 36.5) < 0.1;
  check("account.balance", isFirstBalance, `¥${before.cnyBalance.toFixed(2)}`);

  const token = await newTokenChecks();
  await keyChecks(base, token);
  await moneyChecks(before.cnyBalance);
  await tokenChangeChecks(token);
  check("account.logout", !(await accountLogout()).loggedIn);
}

async function signInChecks(base: string): Promise<void> {
  const username = `tm_smoke_${Date.now().toString(36)}`;
  const password = pick("abcdefghijklmnopqrstuvwxyz", 5) + pick("0123456789", 6);
  const registered = await accountRegister(username, password);
  check("account.register", registered.ok, registered.message);

  const { ok, user, balance } = await accountLogin(username, password);
  const yuan = balance?.cnyBalance ?? 0;
  check(
    "account.login",
    ok && user !== undefined && yuan > 0,
    `user=${user?.username ?? "?"} 余额¥${yuan.toFixed(2)}`,
  );
  const { loggedIn, baseUrl, gateway } = await getAccountState();
  check("account.state", loggedIn && baseUrl === base && gateway !== null, `base=${baseUrl}`);
}

function pick(characters: string, count: number): string {
  return Array.from({ length: count }, () => characters[randomInt(characters.length)]).join("");
}

async function newTokenChecks(): Promise<GatewayToken | undefined> {
  check("account.tokens-empty", (await accountTokens()).length === 0);
  const { ok, message } = await accountTokenCreate("inkwren-desktop");
  check("account.token-create", ok, message);
  const tokens = await accountTokens();
  const masked = tokens[0]?.keyMasked ?? "";
  check("account.tokens-list", tokens.length === 1 && /\.\.\.|\*/.test(masked), masked);
  return tokens[0];
}

async function keyChecks(base: string, token: GatewayToken | undefined): Promise<void> {
  // Only a stand-in tells full keys.
  const answer = await getJson(`${base}/_test/token-key/${token?.id}`, PROBE_LIMIT_MS);
  const key = asText(asRecord(answer).key);
  check("account.plainkey-hook", key.startsWith(GATEWAY_KEY_PREFIX), `${key.slice(0, 6)}…`);

  const { ok, models = [] } = await accountApiKeySet(key);
  const { providers, activeProviderId, activeModel } = await getSettings();
  const isBound = providers.some(({ id, apiKey }) => id === GATEWAY_CHANNEL_ID && apiKey !== "");
  check(
    "account.bind-key",
    ok && isBound && models.length > 0 && activeProviderId === GATEWAY_CHANNEL_ID,
    `models=${models.length} 默认=${activeProviderId}/${activeModel}`,
  );
}

async function moneyChecks(yuanBefore: number): Promise<void> {
  const { ok } = await accountTopupRedeem(MOCK_REDEEM_CODE);
  const { cnyBalance } = await accountBalance();
  const change = `${yuanBefore.toFixed(2)} → ${cnyBalance.toFixed(2)}`;
  check("account.redeem", ok && cnyBalance > yuanBefore, change);

  const { amountOptions, payMethods } = await accountTopupOptions();
  check(
    "account.topup-options",
    amountOptions.length > 0 && payMethods.length > 0,
    `金额${amountOptions.length} 方式${payMethods.length}`,
  );
  const { ok: isPaid, message } = await accountTopupCreate(10, "alipay");
  const isRefused = !isPaid && message.includes("支付");
  check("account.topup-pay-unconfigured", isRefused, message.slice(0, 30));
}

async function tokenChangeChecks(token: GatewayToken | undefined): Promise<void> {
  const id = token?.id ?? 0;
  const toggled = await accountTokenToggle(id, 2);
  const status = (await accountTokens())[0]?.status;
  check("account.token-toggle", toggled.ok && status === 2, `status=${status}`);
  const { ok } = await accountTokenDelete(id);
  check("account.token-delete", ok && (await accountTokens()).length === 0);
}
