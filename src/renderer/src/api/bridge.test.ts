import { expect, test, vi } from "vitest";

async function openPage(core?: object) {
  vi.stubGlobal("api", core);
  vi.resetModules();
  const { connect } = await import("./connect.ts");
  await connect();
  return import("./bridge.ts");
}

test("the core's bridge is taken as it is", async () => {
  const core = { app: {} };
  const { api, hasDesktopBridge } = await openPage(core);
  expect(api).toBe(core);
  expect(hasDesktopBridge).toBe(true);
});

test("without the core a demo answers", async () => {
  vi.stubGlobal("addEventListener", () => {});
  const { api, hasDesktopBridge } = await openPage();
  expect(hasDesktopBridge).toBe(false);
  expect(await api.projects.list()).toHaveLength(2);
});
