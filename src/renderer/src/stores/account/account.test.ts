import { beforeEach, expect, test, vi } from "vitest";
import type {
  AccountResult,
  AccountState,
  BalanceInfo,
  GatewayToken,
} from "../../../../shared/types/account.ts";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { cleanError, useAccount } from "./account.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const store = useAccount.getState;
const loggedIn = { loggedIn: true } as AccountState;
const loggedOut = { loggedIn: false } as AccountState;
const balance = { quota: 5 } as BalanceInfo;
const tokens = [
  { id: 1, status: 1 },
  { id: 2, status: 1 },
] as GatewayToken[];
const done = () => ({ ok: true, message: "好" });

beforeEach(() => useAccount.setState(useAccount.getInitialState(), true));

test.each([
  [
    new Error("Error invoking remote method 'account:login': Error: 登录已过期，请重新登录"),
    "登录已过期，请重新登录",
  ],
  [new Error("无法连接砚羽网关，请检查网络"), "无法连接砚羽网关，请检查网络"],
  [new Error(" "), "失败"],
  [undefined, "失败"],
])("the sentence of %s", (failure, sentence) => {
  expect(cleanError(failure, "失败")).toBe(sentence);
});

test("a login brings the account, balance and tokens; what isn't read is told", async () => {
  script({
    "account.login": done,
    "account.status": () => loggedIn,
    "account.balance": () => balance,
    "account.tokens": () => tokens,
  });
  expect(await store().login("u", "p")).toEqual(done());
  expect(calls[0]).toEqual(["account.login", { username: "u", password: "p", remember: true }]);
  expect(store()).toMatchObject({ state: loggedIn, balance, tokens, working: [], error: null });
  expect(Object.keys(store().unread)).toContain("topupOptions");
});

test.each([
  ["密码错误", "密码错误"],
  ["", "登录失败"],
])("a login refused with %j shows %s", async (message, error) => {
  script({ "account.login": () => ({ ok: false, message }) });
  await store().login("u", "p", false);
  expect(store()).toMatchObject({ state: null, working: [], error });
  expect(calls).toHaveLength(1);
});

test("a call that fails is a result with its sentence", async () => {
  script({});
  const result = await store().bindKey("k");
  expect(result).toEqual({ ok: false, message: store().error });
  expect(store().working).toEqual([]);
});

test("tokens change in the list, a new one stays for its notice", async () => {
  useAccount.setState({ tokens, balance });
  script({
    "account.tokenToggle": () => {
      expect(store().working).toEqual(["token-2"]);
      return done();
    },
    "account.tokenDelete": done,
  });
  await store().toggleToken(2, 2);
  expect(store().tokens).toEqual([
    { id: 1, status: 1 },
    { id: 2, status: 2 },
  ]);
  await store().deleteToken(1);
  expect(store()).toMatchObject({ tokens: [{ id: 2 }], working: [] });

  script({
    "account.tokenCreate": () => ({ ...done(), token: tokens[0] }),
    "account.tokens": () => tokens,
  });
  await store().createToken("新");
  expect(store()).toMatchObject({ newToken: tokens[0], tokens });
});

test("what the gateway told stays while it is away, and is read again on a refresh", async () => {
  const answers = { "account.refresh": () => loggedIn, "account.balance": () => balance };
  useAccount.setState({ state: loggedIn, tokens });
  script({ ...answers });
  await store().refresh();
  expect(store()).toMatchObject({ tokens, topupOptions: null });
  expect(store().unread).toMatchObject({ tokens: expect.any(String), balance: undefined });
  script({ ...answers, "account.tokens": () => [] });
  await store().refresh();
  expect(store()).toMatchObject({ tokens: [], unread: { tokens: undefined } });
});

test("a failed balance request keeps the old balance; a logout leaves nothing", async () => {
  useAccount.setState({ balance, tokens, boundModels: ["m"], newToken: tokens[0] ?? null });
  script({ "account.topupRedeem": done, "account.logout": () => loggedOut });
  expect(await store().redeem("c")).toEqual(done());
  await expect.poll(() => store().error).not.toBeNull();
  expect(store().balance).toBe(balance);

  expect(await store().logout()).toBe(true);
  expect(store()).toMatchObject({
    state: loggedOut,
    balance: null,
    tokens: null,
    boundModels: [],
    newToken: null,
    working: [],
    error: null,
  });
});

test("who pays has the gateway's answer at once, and each button waits for its own", async () => {
  const [paid, redeemed, read] = [later<AccountResult>(), later<AccountResult>(), later<never>()];
  script({
    "account.topupCreate": () => paid.promise,
    "account.topupRedeem": () => redeemed.promise,
    "account.balance": () => read.promise,
  });
  const paying = store().createTopup(10, "alipay");
  const redeeming = store().redeem("c");
  redeemed.give(done());
  expect(await redeeming).toEqual(done());
  expect(store().working).toEqual(["topup"]);
  paid.give(done());
  expect(await paying).toEqual(done());
  expect(store().working).toEqual([]);
});

test("a login that the gateway refuses in passing makes room for the next", async () => {
  useAccount.setState({ state: loggedIn, balance });
  script({
    "account.topupRedeem": () => ({ ok: false, message: "登录已过期，请重新登录" }),
    "account.status": () => loggedOut,
  });
  await store().redeem("c");
  await expect.poll(() => store().state).toBe(loggedOut);
  expect(store().error).toBe("登录已过期，请重新登录");

  // Reading the balance in passing tells of no failure but this one.
  useAccount.setState({ state: loggedIn, error: null });
  script({
    "account.balance": () => Promise.reject(new Error("登录已过期，请重新登录")),
    "account.status": () => loggedOut,
  });
  await store().readBalance();
  await expect.poll(() => store().state).toBe(loggedOut);
  expect(store().error).toBe("登录已过期，请重新登录");
});

test("a failed sign-out leaves the account; an answer for the last user comes too late", async () => {
  useAccount.setState({ state: loggedIn, balance });
  script({});
  expect(await store().logout()).toBe(false);
  expect(store()).toMatchObject({ state: loggedIn, balance });

  script({
    "account.balance": () => {
      useAccount.setState({ state: { ...loggedIn, loginAt: "later" }, balance: null });
      return balance;
    },
  });
  await store().refreshBalance();
  expect(store().balance).toBeNull();

  const checked = later<AccountState>();
  const refused = { ok: false, message: "登录已过期，请重新登录" };
  script({ "account.topupRedeem": () => refused, "account.status": () => checked.promise });
  await store().redeem("c");
  const next = { ...loggedIn, loginAt: "latest" };
  useAccount.setState({ state: next });
  checked.give(loggedOut);
  await new Promise((resolve) => setTimeout(resolve));
  expect(store().state).toBe(next);
});

test("a balance that was asked for before and comes behind the newest isn't shown", async () => {
  const first = later<BalanceInfo>();
  const late = [first.promise];
  script({ "account.balance": () => late.shift() ?? balance });
  const reading = store().readBalance();
  await store().readBalance();
  first.give({ quota: 0 } as BalanceInfo);
  await reading;
  expect(store().balance).toBe(balance);
});
