/*
 * Starts whole cores on a headless platform and drives them through `invoke`. Results are looked
 * up where they end: in the answers, the files of the data folder, the pushes, or what the
 * platform recorded. Two tests replace a platform function to play a window that hangs and a
 * browser that doesn't start.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { unansweredOperations } from "./base/handlers.ts";
import { startCore } from "./core.ts";
import { headlessPlatform } from "./platform/headless.ts";
import { newDataRoot, startTestCore } from "./testing/testCore.ts";

test("every operation is answered", async () => {
  await startTestCore();
  expect(unansweredOperations()).toEqual([]);
});

test("a quit writes the newest sessions and settings and ends once", async () => {
  const core = await startTestCore();
  const ended = vi.fn();
  const end = core.ended.then(ended);
  await core.invoke("sessions.create", { title: "夜谈" });
  await core.invoke("settings.set", { theme: "light" });
  expect(ended).not.toHaveBeenCalled();
  await core.invoke("window.close");
  // Both calls get the one promise kept in `quitting`, and `ended` resolves only after the last
  // work, so the files are complete when they are read.
  await Promise.all([core.quit(), core.quit(), end]);
  expect(core.readJson("data", "sessions.json")).toMatchObject([{ title: "夜谈" }]);
  expect(core.readJson("data", "settings.json")).toMatchObject({ theme: "light" });
  expect(await core.invoke("window.toggleMaximize")).toBe(false);
});

test("a window that hangs leaves time to write before Windows ends the program", async () => {
  const root = newDataRoot();
  const platform = headlessPlatform({ userDataDir: root });
  const openWindow: typeof platform.openWindow = async (host) => ({
    ...(await platform.openWindow(host)),
    closeUnasked: () => new Promise(() => {}),
  });
  const core = await startCore({ ...platform, openWindow });
  // Faked after the start but before `quit`, which sets the timer for the window's 3000 ms.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  await core.invoke("sessions.create", { title: "夜谈" });
  void core.quit();
  // Patience runs out at 3000 ms, which leaves 1000 for the stores and stays under the 5 seconds
  // Windows grants. Awaiting `quit` before this would hang, as nothing would move the clock.
  await vi.advanceTimersByTimeAsync(4000);
  await core.ended;
  expect(readFileSync(join(root, "data", "sessions.json"), "utf8")).toContain("夜谈");
});

test("the window's maximised state is answered and pushed", async () => {
  const core = await startTestCore();
  const pushes: unknown[] = [];
  core.onPush((event, payload) => pushes.push([event, payload]));
  expect(await core.invoke("window.toggleMaximize")).toBe(true);
  expect(await core.invoke("window.isMaximized")).toBe(true);
  expect(await core.invoke("window.toggleMaximize")).toBe(false);
  // Three calls but two events: asking for the state pushes nothing.
  expect(pushes).toEqual([
    ["windowMaximized", true],
    ["windowMaximized", false],
  ]);
});

test("only web addresses are opened", async () => {
  const core = await startTestCore();
  // Each of these has to be dropped without a rejection, which would end the loop before the good
  // address: capitals, a leading space, another scheme, and values that aren't strings.
  const refused = ["HTTPS://a.example", " https://a.example", "file:///etc/passwd", 5, undefined];
  for (const url of [...refused, "https://a.example"]) {
    await core.invoke("app.openExternal", url as string);
  }
  expect(core.platform.openedAddresses).toEqual(["https://a.example"]);
});

test("whoever opens an address hears when no browser starts", async () => {
  const core = await startTestCore();
  // Replaced after the start, so it is reached only where the function is looked up at the time of
  // the call.
  core.platform.openExternal = () => Promise.reject(new Error("没有浏览器"));
  const address = "https://a.example";
  for (const operation of [
    "app.openExternal",
    "publish.openPlatform",
    "capcut.open",
    "doubao.openWeb",
  ] as const) {
    await expect(core.invoke(operation, address), operation).rejects.toThrow("没有浏览器");
  }
});

test("a folder is picked in the system's dialog", async () => {
  const core = await startTestCore();
  // No path is set yet, so the answer is null; the dialog is recorded all the same, hence two
  // entries below.
  expect(await core.invoke("app.pickDirectory")).toBeNull();
  core.platform.pickedPath = "/skills";
  expect(await core.invoke("app.pickDirectory")).toBe("/skills");
  expect(core.platform.dialogs).toEqual([{ title: "选择目录" }, { title: "选择目录" }]);
});
