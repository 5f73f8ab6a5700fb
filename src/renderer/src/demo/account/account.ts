import { BRAND } from "../../../../shared/brand.ts";
import type { BridgeApi } from "../../../../shared/contract.ts";
import { openTab } from "../frame/openTab.ts";
import { now, wait } from "../frame/time.ts";
import { apiKeyClear, apiKeySet } from "./modelKey.ts";
import { demoAccount, demoLoggedAccount, saveDemoAccount } from "./record.ts";
import {
  demoAccountState,
  demoBalance,
  demoTopupOptions,
  demoUser,
  MOCK_QUOTA_PER_UNIT,
} from "./state.ts";
import { tokenCreate, tokenDelete, tokens, tokenToggle } from "./tokens.ts";

const REDEEM_CODE = "INKWREN-DEMO";
const REDEEM_CREDIT = 10 * MOCK_QUOTA_PER_UNIT;
const FIRST_LOGIN = { quota: 5 * MOCK_QUOTA_PER_UNIT, usedQuota: 1_200_000, requestCount: 3 };
const PASSWORD_LENGTH_AT_LEAST = 6;

export const account: BridgeApi["account"] = {
  async status() {
    await wait(90);
    return demoAccountState();
  },
  async refresh() {
    await wait(180);
    return demoAccountState();
  },
  /** Any name and password will do; the password is neither compared nor stored. */
  async login(request) {
    await wait(380);
    const username = String(request?.username ?? "").trim();
    if (!username || !request?.password) return { ok: false, message: "请输入用户名和密码" };
    const before = demoAccount();
    const record = {
      ...before,
      loggedIn: true,
      username,
      displayName: before.displayName || username,
      group: before.group || "default",
      quota: before.quota || FIRST_LOGIN.quota,
      usedQuota: before.usedQuota || FIRST_LOGIN.usedQuota,
      requestCount: before.requestCount || FIRST_LOGIN.requestCount,
      loginAt: now(),
    };
    saveDemoAccount(record);
    return {
      ok: true,
      message: "登录成功（浏览器演示：不校验、不存储密码）",
      user: demoUser(record),
      balance: demoBalance(record),
    };
  },
  async register(request) {
    await wait(460);
    if (!String(request?.username ?? "").trim()) return { ok: false, message: "请输入用户名" };
    if (String(request?.password ?? "").length < PASSWORD_LENGTH_AT_LEAST) {
      return { ok: false, message: "密码不符合要求（演示模式至少 6 位）" };
    }
    return { ok: true, message: "注册成功，请使用新账号登录（浏览器演示）" };
  },
  async logout() {
    await wait(140);
    saveDemoAccount({ ...demoAccount(), loggedIn: false, loginAt: null, tokens: [] });
    return demoAccountState();
  },
  async balance() {
    await wait(120);
    return demoBalance(demoLoggedAccount());
  },
  async topupOptions() {
    await wait(140);
    demoLoggedAccount();
    return demoTopupOptions();
  },
  topupPrice: async () => null,
  async topupCreate() {
    await wait(280);
    demoLoggedAccount();
    return {
      ok: false,
      message:
        "当前管理员未配置在线支付，请使用「兑换码兑换」充值，或联系网关管理员开通在线支付（浏览器演示）",
    };
  },
  async topupRedeem(request) {
    await wait(320);
    const record = demoLoggedAccount();
    if (String(request?.code ?? "").trim() !== REDEEM_CODE) {
      return { ok: false, message: `兑换码无效或已被使用（演示可用 ${REDEEM_CODE}）` };
    }
    saveDemoAccount({ ...record, quota: record.quota + REDEEM_CREDIT });
    return { ok: true, message: `兑换成功，额度已到账（演示兑换码 ${REDEEM_CODE}）` };
  },
  tokens,
  tokenCreate,
  tokenToggle,
  tokenDelete,
  apiKeySet,
  apiKeyClear,
  openConsole: async () => openTab(`${BRAND.gatewayUrl}/console/token`),
  agreeToPlain: async () => {},
};
