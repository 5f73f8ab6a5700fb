/*
 * Runs takeDataFolder against real temporary folders, with lockFolder playing the part of another
 * program that still holds the data. The tests cover the hand-over from an ending program to the
 * next start, the message for a folder that can't be made, and the rights left on the folders
 * inside.
 */
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import { lockFolder } from "./instanceLock.ts";
import { takeDataFolder } from "./takeDataFolder.ts";

test("a start waits while the program before it ends, and another one doesn't wait for that", async () => {
  const folder = mkdtempSync(join(tmpdir(), "data-"));
  onTestFinished(() => {
    // Windows removes no file that is open, as that of the lock is until this process ends.
    if (process.platform !== "win32") rmSync(folder, { recursive: true });
  });
  // This holds only the lock without a suffix, as a program does whose window is closed: the start
  // below gets the "-window" lock at once and keeps trying for this one.
  const end = await lockFolder(folder);
  const start = takeDataFolder(folder);
  expect(await Promise.race([start, pause(200, "waits")])).toBe("waits");
  // The waiting start has the "-window" lock, so this one gets null without any waiting.
  expect(await takeDataFolder(folder)).toBeNull();
  end?.();
  expect(await start).not.toBeNull();
  expect(readdirSync(folder, { recursive: true }).join()).not.toContain("writable");
});

test("a data folder that can't be written is named", async () => {
  const file = join(mkdtempSync(join(tmpdir(), "data-")), "file");
  onTestFinished(() => rmSync(join(file, ".."), { recursive: true }));
  // Nothing can be created below a plain file, whoever runs the test, while missing rights
  // wouldn't stop root.
  writeFileSync(file, "");
  await expect(takeDataFolder(join(file, "数据"))).rejects.toThrow(/数据文件夹 .*不能写入/);
});

test.skipIf(process.platform === "win32")(
  "books are for their writer's eyes, unless a group shares them",
  async () => {
    const folder = mkdtempSync(join(tmpdir(), "data-"));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const modes = { "": 0o755, data: 0o755, projects: 0o775 };
    for (const [name, mode] of Object.entries(modes)) {
      mkdirSync(join(folder, name), { recursive: true });
      // The umask may take bits from the mode that mkdir is given, chmod sets it exactly.
      chmodSync(join(folder, name), mode);
    }
    (await takeDataFolder(folder))?.();
    const modeOf = (name: string) => statSync(join(folder, name)).mode & 0o777;
    expect(Object.keys(modes).map(modeOf)).toEqual([0o755, 0o700, 0o775]);
  },
);
