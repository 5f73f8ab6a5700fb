import { expect, test } from "vitest";
import type { MockGateway } from "../../selfcheck/mockGateway.ts";
import type { MockFault } from "../../selfcheck/mockService.ts";
import { startTestAccount, USER } from "./testAccount.ts";

const RENEWAL = "POST /api/user/auth/refresh";
const SELF = "GET /api/user/self";
const REDEEM = "POST /api/user/topup";
const EXPIRED = { login: "bearer", accessSeconds: -1 } as const;
const COOKIE = { login: "cookie" } as const;

const page = (status: number): MockFault => ({ status, body: "<html>请先登录无线网络</html>" });
const no = (status: number): MockFault => ({
  status,
  body: JSON.stringify({ success: false, message: "无权进行此操作，未登录" }),
});

test.each([
  ["no network", EXPIRED, RENEWAL, "cut", true],
  ["a gateway out of order", EXPIRED, RENEWAL, page(502), true],
  ["too many renewals", EXPIRED, RENEWAL, no(429), true],
  ["a Wi-Fi page in place of a renewal", EXPIRED, RENEWAL, page(200), true],
  ["a guard's page in place of a renewal", EXPIRED, RENEWAL, page(403), true],
  ["a refused renewal", EXPIRED, RENEWAL, no(401), false],
  ["no answer", COOKIE, SELF, "cut", true],
  ["a Wi-Fi page", COOKIE, SELF, page(200), true],
  ["a guard's page", COOKIE, SELF, page(403), true],
  ["a gateway whose database is down", COOKIE, SELF, no(500), true],
  ["a no with status 200", COOKIE, SELF, no(200), false],
  ["a login that the gateway doesn't know", COOKIE, SELF, no(401), false],
] as const)("after %s", async (_, options, call, fault, staysIn) => {
  const { gateway, core, restart } = await startTestAccount(options);
  await core.invoke("account.login", USER);
  await core.quit();
  gateway.fault = (made) => (made === call ? fault : undefined);
  const next = await restart();
  expect((await next.invoke("account.status")).loggedIn).toBe(staysIn);
  if (staysIn) await expect(next.invoke("account.balance")).rejects.toThrow(/^无法/);
  await next.quit();
  gateway.fault = () => undefined;
  expect((await (await restart()).invoke("account.status")).loggedIn).toBe(staysIn);
});

test.each(["cut", page(504)] as const)(
  "a code whose answer is missing (%j) isn't sent again, and may count",
  async (fault) => {
    const { gateway, core, count } = await startTestAccount();
    await core.invoke("account.login", USER);
    gateway.fault = (made) => (made === REDEEM ? fault : undefined);
    const { ok, message } = await core.invoke("account.topupRedeem", { code: "c" });
    expect({ ok, message }).toEqual({
      ok: false,
      message: expect.stringContaining("可能已经到账"),
    });
    expect(count(REDEEM)).toBe(1);
  },
);

test("a Wi-Fi page is no success", async () => {
  const { gateway, core } = await startTestAccount();
  await core.invoke("account.login", USER);
  gateway.fault = () => page(200);
  const offline = { ok: false, message: "无法连接砚羽网关，请检查网络" };
  expect(await core.invoke("account.register", { ...USER, username: "b" })).toEqual(offline);
  expect(await core.invoke("account.topupRedeem", { code: "c" })).toEqual(offline);
  expect(await core.invoke("account.tokenDelete", { id: 1 })).toEqual(offline);
  expect(await core.invoke("account.apiKeySet", { apiKey: "sk-1" })).toEqual(offline);
});

test.each([page(200), { status: 200, body: "" }, "cut"] as const)(
  "what a gateway holds that answers %j isn't nothing",
  async (fault) => {
    const { gateway, core } = await startTestAccount();
    await core.invoke("account.login", USER);
    gateway.fault = () => fault;
    for (const operation of ["account.tokens", "account.topupOptions"] as const) {
      await expect(core.invoke(operation)).rejects.toThrow("无法连接砚羽网关，请检查网络");
    }
  },
);

test("ten requests whose token expires share one renewal", async () => {
  const { gateway, core, count } = await startTestAccount({ login: "bearer" });
  await core.invoke("account.login", USER);
  gateway.expireAccess();
  let late = 0;
  gateway.fault = async (call) => {
    // Some hear the refusal only after the others have renewed the login.
    late += 10;
    if (call === "GET /api/token/") await new Promise((done) => setTimeout(done, late));
    return undefined;
  };
  count(RENEWAL);
  const lists = await Promise.all(Array.from({ length: 10 }, () => core.invoke("account.tokens")));
  expect(lists).toEqual(Array.from({ length: 10 }, () => []));
  expect(count(RENEWAL)).toBe(1);
});

test("a gateway that never renews its refresh cookie signs nobody out", async () => {
  const { gateway, core } = await startTestAccount({ login: "bearer", renewsCookie: false });
  await core.invoke("account.login", USER);
  for (const _ of ["first renewal", "second renewal"]) {
    gateway.expireAccess();
    expect(await core.invoke("account.tokens")).toEqual([]);
  }
  expect((await core.invoke("account.status")).loggedIn).toBe(true);
});

/** Delays the next answer to a call until the test lets it go. */
function delay(gateway: MockGateway, delayed: string) {
  let letGo = () => {};
  const gate = new Promise<undefined>((resolve) => {
    letGo = () => resolve(undefined);
  });
  const arrived = new Promise<void>((resolve) => {
    gateway.fault = (call) => {
      if (call !== delayed) return undefined;
      gateway.fault = () => undefined;
      resolve();
      return gate;
    };
  });
  return { arrived, letGo };
}

test.each([
  ["renewal", EXPIRED, RENEWAL],
  ["self check", COOKIE, SELF],
])("a %s never undoes a sign-out or a newer sign-in", async (_, options, call) => {
  const { gateway, core } = await startTestAccount(options);
  const other = { username: "新友", password: "mima-654321" };
  await core.invoke("account.register", other);
  await core.invoke("account.login", USER);

  const first = delay(gateway, call);
  const balance = core.invoke("account.balance");
  await first.arrived;
  const signedOut = core.invoke("account.logout");
  first.letGo();
  await expect(balance).rejects.toThrow("登录已过期，请重新登录");
  expect((await signedOut).loggedIn).toBe(false);
  expect((await core.invoke("account.status")).loggedIn).toBe(false);

  await core.invoke("account.login", USER);
  const second = delay(gateway, call);
  const status = core.invoke("account.status");
  await second.arrived;
  await core.invoke("account.login", other);
  second.letGo();
  await status;
  expect(await core.invoke("account.status")).toMatchObject({ user: { username: "新友" } });
});

test("a quit waits for the new login of a renewal", async () => {
  const { gateway, core, restart } = await startTestAccount(EXPIRED);
  await core.invoke("account.login", USER);
  const { arrived, letGo } = delay(gateway, RENEWAL);
  const balance = core.invoke("account.balance").catch(() => {});
  await arrived;
  const quit = core.quit();
  letGo();
  await Promise.all([quit, balance]);
  expect((await (await restart()).invoke("account.status")).loggedIn).toBe(true);
});

test("signing out offline tries once and doesn't look for the gateway", async () => {
  const { gateway, core } = await startTestAccount();
  await core.invoke("account.login", USER);
  gateway.calls.length = 0;
  gateway.fault = () => "cut";
  expect(await core.invoke("account.logout")).toMatchObject({ loggedIn: false });
  expect(gateway.calls).toEqual(["GET /api/user/logout"]);
});
