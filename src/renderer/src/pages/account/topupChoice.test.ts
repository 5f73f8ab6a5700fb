import { expect, test } from "vitest";
import type { AccountState, TopupOptions } from "../../../../shared/types/account.ts";
import { money, roleText } from "./accountTexts.ts";
import { followOptions, placeToPay, webTopupUrl } from "./topupChoice.ts";

test.each([
  [[30, 60, 90], ["wxpay"], 60, "wxpay"],
  [[30], ["wxpay", "alipay"], 30, "alipay"],
  [[5, 10], [], 10, "alipay"],
])("offered %j and %j, the choice is %d by %s", (amountOptions, types, amount, method) => {
  const options = { amountOptions, payMethods: types.map((type) => ({ name: type, type })) };
  expect(followOptions({ amount: 10, method: "alipay" }, options as TopupOptions)).toEqual({
    amount,
    method,
  });
});

test.each<[string, Partial<TopupOptions>, quotaDisplayType: string | undefined, place: string]>([
  ["as usual", {}, undefined, "here"],
  ["for tokens", {}, "TOKENS", "web"],
  ["otherwise", { enableOnlineTopup: false, enableStripeTopup: true }, "USD", "web"],
  ["by no method", { payMethods: [] }, "USD", "nowhere"],
])("a gateway that takes money %s", (_, more, quotaDisplayType, place) => {
  const payMethods = [{ name: "支付宝", type: "alipay" }];
  const options = { enableOnlineTopup: true, payMethods, ...more } as TopupOptions;
  expect(placeToPay(options, { gateway: { quotaDisplayType } } as AccountState)).toBe(place);
});

test.each([
  ["https://pay.example/top", "https://pay.example/top"],
  ["javascript:alert(1)", "http://gateway/console/topup"],
  ["/console", "http://gateway/console/topup"],
  [undefined, "http://gateway/console/topup"],
])("the gateway's link %s leads to %s", (topUpLink, address) => {
  const gateway = topUpLink ? { topUpLink } : null;
  expect(webTopupUrl({ gateway, baseUrl: "http://gateway" } as AccountState)).toBe(address);
});

test("money and roles are told in words of their own", () => {
  expect([0, 1234.567, -7].map(money)).toEqual(["0.00", "1,234.57", "-7.00"]);
  expect([100, 10, 1].map(roleText)).toEqual(["超级管理员", "管理员", "普通用户"]);
});
