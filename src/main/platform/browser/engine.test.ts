/*
 * Checks the arguments an engine starts with, the end of a start that gets no answer, and which
 * files a profile loses beforehand. The first test only compares lists; the others work in
 * temporary folders that hooks remove.
 */
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { startEngine } from "./engine.ts";
import { engineArguments } from "./engineSwitches.ts";
import { prepareProfile } from "./profile.ts";

test("each system's engine stays one process that speaks Chinese", () => {
  const on = (os: NodeJS.Platform) => engineArguments(os, false, "/资料/engine", "https://a/");
  for (const os of ["win32", "darwin", "linux"] as const) {
    expect(on(os)).toEqual(
      expect.arrayContaining(["--do-not-de-elevate", "--edge-skip-compat-layer-relaunch"]),
    );
    expect(on(os)).toContain("--user-data-dir=/资料/engine");
    expect(on(os)).not.toContain("--no-sandbox");
  }
  expect(on("darwin").slice(-2)).toEqual(["-AppleLanguages", "(zh-CN)"]);
  expect(on("win32").join()).not.toContain("AppleLanguages");
});

test.skipIf(process.platform === "win32")("an engine that never answers is given up", async () => {
  const folder = mkdtempSync(join(tmpdir(), "engine-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const browser = join(folder, "browser");
  // With exec the sleep takes over the shell's process, so SIGKILL ends it and closes its pipes.
  // As a child left behind it would hold stderr open and delay the close event that startEngine
  // awaits.
  writeFileSync(browser, `#!/bin/sh\nexec sleep 600\n`);
  chmodSync(browser, 0o755);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const start = startEngine(browser, folder, "https://a/", "dark", () => {});
  // The kill timer is already set, as startEngine runs up to its first await at once. Date moves
  // too: 60 s exceed the 5 s for retries, so the killed start rejects instead of looping.
  vi.advanceTimersByTime(60_000);
  await expect(start).rejects.toThrow("没有正常启动");
});

test("what an older engine would complain about goes before a start, what the pages keep stays", () => {
  const root = mkdtempSync(join(tmpdir(), "profile-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const folder = join(root, "engine", "Default");
  mkdirSync(folder, { recursive: true });
  // "Web Data" has no journal here: an absent file mustn't stop the removal.
  for (const name of ["History", "History-journal", "Web Data", "Local Storage"]) {
    writeFileSync(join(folder, name), "");
  }
  prepareProfile("/usr/bin/browser", root, "dark");
  expect(readdirSync(folder)).toEqual(["Local Storage", "Preferences"]);
});
