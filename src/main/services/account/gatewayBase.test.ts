import { expect, test, vi } from "vitest";
import { startTestAccount } from "./testAccount.ts";

test("a gateway that refuses secure connections is reached without, until it takes them", async () => {
  const { gateway, core } = await startTestAccount();
  vi.unstubAllEnvs();
  const really = fetch;
  const asked: string[] = [];
  let tls = false;
  vi.stubGlobal("fetch", (address: string, init: RequestInit) => {
    const { protocol, pathname } = new URL(address);
    asked.push(protocol);
    if (protocol === "https:" && !tls) return Promise.reject(new TypeError("fetch failed"));
    return really(gateway.origin + pathname, init);
  });
  const channel = async () => (await core.invoke("settings.get")).providers[0]?.baseUrl;

  const plain = await core.invoke("account.refresh");
  expect(plain.baseUrl).toMatch(/^http:/);
  expect(await channel()).toBe(`${plain.baseUrl}/v1`);
  expect(await core.invoke("account.status")).toEqual(plain);
  expect(asked).toEqual(["https:", "http:"]);

  tls = true;
  const secure = await core.invoke("account.refresh");
  expect(secure.baseUrl).toMatch(/^https:/);
  expect(await channel()).toBe(`${secure.baseUrl}/v1`);
  vi.unstubAllGlobals();
});
