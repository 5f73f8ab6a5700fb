import { expect, test } from "vitest";
import { BRAND } from "../../../shared/brand.ts";
import { startTestCore } from "../../testing/testCore.ts";
import { startTestFeed } from "../../testing/testFeed.ts";
import { flushSettingsNow, getSettingsSync, setSettings } from "../settings/settings.ts";
import { checkUpdate, compareVersion } from "./updates.ts";

test("tells of a newer version, and of a failed check", async () => {
  const feed = await startTestFeed();
  const core = await startTestCore();
  setSettings({ updateFeedUrl: ` ${feed.origin}/latest ` });
  await flushSettingsNow();
  const settingsFile = () => core.readJson("data", "settings.json");
  const written = settingsFile();
  const ask = async (answer: unknown) => {
    feed.answers["/latest"] = answer;
    return checkUpdate();
  };

  const newer = await ask({
    latestVersion: "v99.0",
    notes: "新",
    url: "",
    downloadUrl: "https://x",
  });
  expect(newer).toEqual({
    available: true,
    latestVersion: "v99.0",
    currentVersion: BRAND.version,
    notes: "新",
    downloadUrl: "https://x",
    feedUrl: `${feed.origin}/latest`,
    checkedAt: getSettingsSync().lastUpdateCheck,
  });
  expect(feed.requests[0]?.headers["x-client-version"]).toBe(BRAND.version);
  expect(await ask({ version: "0.1" })).toMatchObject({ available: false, latestVersion: "0.1" });
  const { latestVersion } = await ask({ version: "9".repeat(3000) });
  expect(latestVersion).toMatch(/^9{20,60}…$/);
  const listed = await ask({ version: "99", notes: ["写作更顺", "修正导出"] });
  expect(listed.notes).toBe("写作更顺\n修正导出");

  const failures = [404, "cut", "<html>", [], { notes: "no version" }];
  for (const answer of failures) {
    const failed = await ask(answer);
    expect(failed).toMatchObject({ available: false, latestVersion: BRAND.version });
    expect(failed.error).toMatch(/。$/);
    expect(failed.checkedAt).toBe(getSettingsSync().lastUpdateCheck);
  }
  await flushSettingsNow();
  expect(settingsFile()).toEqual(written);
  setSettings({ theme: "light" });
  await core.quit();
  expect(settingsFile()).toMatchObject({ theme: "light", lastUpdateCheck: expect.any(String) });
});

test.each([
  ["v2", "2.0.0", 0],
  ["1.10.0", "1.9.9", 1],
  ["1.2.0-rc.1", "1.2.0", 1],
  ["1.2.0-beta", "1.2", 0],
  ["1.2", "1.2.0.1", -1],
])("compares %s with %s", (a, b, sign) => {
  expect(Math.sign(compareVersion(a, b))).toBe(sign);
});
