import { chmodSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { startEngine } from "./engine.ts";
import { engineArguments } from "./engineSwitches.ts";
import { takeDataFolder } from "./takeDataFolder.ts";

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
  writeFileSync(browser, `#!/bin/sh\nexec sleep 600\n`);
  chmodSync(browser, 0o755);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const start = startEngine(browser, folder, "https://a/", "dark", () => {});
  vi.advanceTimersByTime(60_000);
  await expect(start).rejects.toThrow("没有正常启动");
});

test("a data folder that can't be written is named", async () => {
  const file = join(mkdtempSync(join(tmpdir(), "data-")), "file");
  onTestFinished(() => rmSync(join(file, ".."), { recursive: true }));
  writeFileSync(file, "");
  await expect(takeDataFolder(join(file, "数据"))).rejects.toThrow(/数据文件夹 .*不能写入/);
});
