import { expect, onTestFinished, test, vi } from "vitest";
import { holdFile } from "../../testing/holdFile.ts";
import { setSettings } from "../settings/settings.ts";
import { startTestAccount, USER } from "./testAccount.ts";

vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

const REFUSED = new TypeError("fetch failed", { cause: { code: "ECONNREFUSED" } });
const LATE = new DOMException("", "TimeoutError");

/** The official gateway, whose two addresses lead to the test's own. */
async function startOfficial() {
  const account = await startTestAccount();
  vi.unstubAllEnvs();
  // The channel is the official gateway's again.
  setSettings({ providers: [] });
  const really = fetch;
  const official = {
    ...account,
    /** What becomes of a secure request; nothing when it is answered. */
    tls: undefined as Error | undefined,
    asked: [] as string[],
    channel: async () => (await account.core.invoke("settings.get")).providers[0]?.baseUrl,
  };
  vi.stubGlobal("fetch", (address: string, init: RequestInit) => {
    const { protocol, pathname } = new URL(address);
    official.asked.push(`${protocol}${pathname}`);
    if (protocol === "https:" && official.tls) return Promise.reject(official.tls);
    return really(account.gateway.origin + pathname, init);
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  return official;
}

test("a gateway without TLS is reached in the clear, until it takes secure connections", async () => {
  const official = await startOfficial();
  const { core, asked, channel, restart } = official;
  official.tls = REFUSED;
  const plain = await core.invoke("account.refresh");
  expect(plain.baseUrl).toMatch(/^http:/);
  expect(await channel()).toBe(`${plain.baseUrl}/v1`);
  expect(await core.invoke("account.status")).toEqual(plain);
  expect(asked).toEqual(["https:/api/status", "http:/api/status"]);

  official.tls = undefined;
  await core.quit();
  const next = await restart();
  // Nobody opens the account page.
  const address = async () => (await next.invoke("settings.get")).providers[0]?.baseUrl;
  await expect.poll(address).toMatch(/^https:/);
  expect(await address()).toBe(`${(await next.invoke("account.status")).baseUrl}/v1`);
});

test.each([
  ["once a secure connection has served", true, REFUSED],
  ["after a time-out", false, LATE],
])("nothing goes out in the clear %s", async (_, hasServed, failure) => {
  const official = await startOfficial();
  const { core, asked, restart } = official;
  if (hasServed) await core.invoke("account.login", USER);
  official.tls = failure;
  await core.quit();
  const next = await restart();
  await next.invoke("account.refresh");
  expect(await next.invoke("account.login", USER)).toMatchObject({ ok: false });
  await next.invoke("models.sync");
  expect(asked.filter((request) => request.startsWith("http:"))).toEqual([]);
  expect((await next.invoke("settings.get")).providers[0]?.baseUrl).toMatch(/^https:/);
});

test("a request tried again at another address never takes a later login along", async () => {
  const official = await startOfficial();
  const { core, gateway, asked } = official;
  const other = { username: "新友", password: "mima-654321" };
  official.tls = REFUSED;
  await core.invoke("account.refresh");
  await core.invoke("account.register", other);
  await core.invoke("account.login", USER);

  let isHeld = false;
  gateway.fault = async (call) => {
    if (call !== "GET /api/token/" || isHeld) return undefined;
    isHeld = true;
    await core.invoke("account.login", other);
    official.tls = undefined;
    return "cut";
  };
  await expect(core.invoke("account.tokens")).rejects.toThrow("登录已过期，请重新登录");
  expect(asked.filter((request) => request.endsWith("/api/token/"))).toEqual(["http:/api/token/"]);
});

test("a gateway that answers while the settings are held replaces none of their channels", async () => {
  const { core, restart } = await startTestAccount();
  const own = { id: "own", label: "书房", baseUrl: "http://own.example/v1", apiKey: "key" };
  const { providers } = await core.invoke("settings.get");
  const channels = [...providers, { ...own, models: ["m"], enabled: true, isCustom: true }];
  await core.invoke("settings.set", { providers: channels });
  await core.quit();

  const letGo = holdFile(core.path("data", "settings.json"));
  const next = await restart();
  const { baseUrl } = await next.invoke("account.refresh");
  expect((await next.invoke("settings.get")).providers).toHaveLength(1);
  letGo();
  const [gateway, ...others] = (await next.invoke("settings.get")).providers;
  expect(gateway?.baseUrl).toBe(`${baseUrl}/v1`);
  expect(others).toEqual(channels.slice(1));
  await next.quit();
});
