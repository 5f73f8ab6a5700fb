import { BRAND } from "../../../../shared/brand.ts";
import type {
  AccountResult,
  GatewayToken,
  TokenCreateRequest,
  TokenCreateResult,
  TokenDeleteRequest,
  TokenToggleRequest,
} from "../../../../shared/types/account.ts";
import { wait } from "../frame/time.ts";
import { demoLoggedAccount, saveDemoAccount } from "./record.ts";

export async function tokens(): Promise<GatewayToken[]> {
  await wait(130);
  return demoLoggedAccount().tokens;
}

export async function tokenCreate(request?: TokenCreateRequest): Promise<TokenCreateResult> {
  await wait(300);
  const record = demoLoggedAccount();
  const id = record.seq;
  const token: GatewayToken = {
    id,
    name: String(request?.name ?? "").trim() || `${BRAND.productName} 桌面端`,
    keyMasked: `rJT8**********${String(id).padStart(4, "0")}`,
    status: 1,
    unlimitedQuota: true,
    expiredTime: -1,
    usedQuota: 0,
    remainQuota: 0,
    createdTime: Math.floor(Date.now() / 1000),
  };
  saveDemoAccount({ ...record, seq: id + 1, tokens: [...record.tokens, token] });
  return {
    ok: true,
    message:
      "令牌已创建。网关仅展示脱敏密钥，请到网页控制台复制完整 key 后回到本页粘贴绑定（浏览器演示）",
    token,
  };
}

/** Sets the wanted state, whatever the present one. */
export async function tokenToggle(request?: TokenToggleRequest): Promise<AccountResult> {
  await wait(160);
  const record = demoLoggedAccount();
  const id = Number(request?.id);
  const status = Number(request?.status ?? 1) === 1 ? 1 : 2;
  saveDemoAccount({
    ...record,
    tokens: record.tokens.map((token) => (token.id === id ? { ...token, status } : token)),
  });
  return { ok: true, message: status === 1 ? "令牌已启用（演示）" : "令牌已禁用（演示）" };
}

export async function tokenDelete(request?: TokenDeleteRequest): Promise<AccountResult> {
  await wait(160);
  const record = demoLoggedAccount();
  const id = Number(request?.id);
  saveDemoAccount({ ...record, tokens: record.tokens.filter((token) => token.id !== id) });
  return { ok: true, message: "令牌已删除（演示）" };
}
