import { expect, test, vi } from "vitest";

async function openPage(core?: object) {
  vi.stubGlobal("api", core);
  vi.resetModules();
  return import("./bridge.ts");
}

test("the core's bridge is taken as it is", async () => {
  const core = { app: {} };
  const { api, hasDesktopBridge } = await openPage(core);
  expect(api).toBe(core);
  expect(hasDesktopBridge).toBe(true);
});

test("without the core every operation says that the page needs the application", async () => {
  const { api, hasDesktopBridge, NEEDS_APPLICATION } = await openPage();
  expect(hasDesktopBridge).toBe(false);
  await expect(api.projects.list()).rejects.toThrow(NEEDS_APPLICATION);
  api.on.pipelineEvent(() => {})();
});
