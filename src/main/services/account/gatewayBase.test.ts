import { writeFileSync } from "node:fs";
import { expect, onTestFinished, test, vi } from "vitest";
import { remedyFor } from "../../../shared/modelRemedies.ts";
import { holdFile } from "../../testing/holdFile.ts";
import { setSettings } from "../settings/settings.ts";
import { type AccountFile, patchAccountFile } from "./accountFile.ts";
import { mayCarrySecrets } from "./plainConsent.ts";
import { startTestAccount, USER } from "./testAccount.ts";

vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

const REFUSED = new TypeError("fetch failed", { cause: { code: "ECONNREFUSED" } });
const LATE = new DOMException("", "TimeoutError");

/** The official gateway, whose two addresses lead to the test's own. */
async function startOfficial() {
  const account = await startTestAccount();
  vi.unstubAllEnvs();
  // Nobody has asked another gateway yet.
  patchAccountFile("ignore", { gateway: null });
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

const openly = (asked: string[]) => asked.filter((request) => request.startsWith("http:"));

test("whoever closes the way to TLS gets no secret before the creator agrees, once", async () => {
  const official = await startOfficial();
  const { core, asked, channel, restart } = official;
  official.tls = REFUSED;
  const address = (await core.invoke("account.status")).baseUrl;
  expect(address).toMatch(/^http:/);
  const refused = { ok: false, plainAddress: address };
  expect(await core.invoke("account.login", USER)).toMatchObject(refused);
  expect(await core.invoke("account.register", USER)).toMatchObject(refused);
  expect(await core.invoke("account.apiKeySet", { apiKey: "sk-1" })).toMatchObject(refused);
  const [gateway] = (await core.invoke("settings.get")).providers;
  const test = await core.invoke("settings.testProvider", { ...gateway, apiKey: "sk-1" } as never);
  expect(remedyFor(test.message)?.page).toBe("account");
  expect(new Set(openly(asked))).toEqual(new Set(["http:/api/status"]));
  expect(await channel()).toMatch(/^https:/);
  await core.invoke("account.openConsole");
  expect(core.platform.openedAddresses).toEqual([address.replace("http:", "https:")]);

  await core.invoke("account.agreeToPlain", address);
  expect(await channel()).toBe(`${address}/v1`);
  expect(await core.invoke("account.login", USER)).toMatchObject({ ok: true });
  await core.invoke("account.logout");
  await core.quit();
  const next = await restart();
  expect(await next.invoke("account.login", USER)).toMatchObject({ ok: true });
  await next.quit();

  official.tls = undefined;
  const last = await restart();
  // Nobody opens the account page.
  const lastChannel = async () => (await last.invoke("settings.get")).providers[0]?.baseUrl;
  await expect.poll(lastChannel).toMatch(/^https:/);
});

test.each([
  ["a sign-in", true, ""],
  ["a bound key", false, "sk-1"],
  ["neither", false, ""],
])("an earlier version's gateway in the clear: %s", async (_, isSignedIn, apiKey) => {
  const official = await startOfficial();
  const { core, restart } = official;
  official.tls = REFUSED;
  const { baseUrl } = await core.invoke("account.status");
  await core.invoke("account.agreeToPlain", baseUrl);
  if (isSignedIn) await core.invoke("account.login", USER);
  const [channel] = (await core.invoke("settings.get")).providers;
  if (apiKey) await core.invoke("settings.set", { providers: [{ ...channel, apiKey }] as never });
  await core.quit();
  const { plainAgreed: _agreed, ...file } = core.readJson("data", "account.json") as AccountFile;
  writeFileSync(core.path("data", "account.json"), JSON.stringify(file));

  const next = await restart();
  const hasAgreed = isSignedIn || apiKey !== "";
  expect((await next.invoke("account.login", USER)).ok).toBe(hasAgreed);
  const [renewed] = (await next.invoke("settings.get")).providers;
  expect(renewed?.baseUrl).toMatch(hasAgreed ? /^http:/ : /^https:/);
});

test.each([
  ["http://localhost:3000", true],
  ["http://10.0.0.5", true],
  ["http://[fd12::1]:3000", true],
  ["https://gateway.example", true],
  ["http://gateway.example", false],
  ["http://10.example.com", false],
  ["http://nas.local", false],
  ["http://172.32.0.1", false],
])("%s may be sent secrets unasked: %s", async (base, isExempt) => {
  await startTestAccount();
  expect(mayCarrySecrets(base)).toBe(isExempt);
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
  expect(openly(asked)).toEqual([]);
  expect((await next.invoke("settings.get")).providers[0]?.baseUrl).toMatch(/^https:/);
});

test("a request tried again at another address never takes a later login along", async () => {
  const official = await startOfficial();
  const { core, gateway, asked } = official;
  const other = { username: "新友", password: "mima-654321" };
  official.tls = REFUSED;
  const { baseUrl } = await core.invoke("account.refresh");
  await core.invoke("account.agreeToPlain", baseUrl);
  await core.invoke("account.register", other);
  await core.invoke("account.login", USER);

  let isCut = false;
  gateway.fault = async (call) => {
    if (call !== "GET /api/token/" || isCut) return undefined;
    isCut = true;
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
