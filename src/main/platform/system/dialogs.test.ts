import { chmodSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import {
  directoryDialogs,
  isCancelled,
  pickDirectory,
  pickSaveFile,
  saveFileDialogs,
} from "./dialogs.ts";

const TRICKY = `"; calc $(id) 'x'`;
const SAVE = {
  title: "导出作品",
  fileName: `${TRICKY}.md`,
  filter: { name: "MD", extension: "md" },
};

const folders: string[] = [];
afterEach(() => {
  vi.unstubAllEnvs();
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

test.each(["darwin", "win32", "linux"] as const)("outside texts never become code on %s", (os) => {
  for (const dialog of [...directoryDialogs(os, TRICKY), ...saveFileDialogs(os, SAVE)]) {
    const script =
      dialog.args[dialog.args.findIndex((arg) => arg === "-e" || arg === "-EncodedCommand") + 1];
    const code = [script, Buffer.from(script ?? "", "base64").toString("utf16le")];
    if (os !== "linux") for (const text of code) expect(text).not.toContain("calc");
    const values = [...dialog.args, ...Object.values(dialog.env ?? {})];
    expect(values.some((value) => value.includes(TRICKY))).toBe(true);
  }
});

test("on macOS only the error of that number means a cancel", () => {
  const cancelled = "execution error: User canceled. (-128)";
  expect(isCancelled("osascript", 1, cancelled)).toBe(true);
  expect(isCancelled("osascript", 1, "execution error: Not authorized. (-1743)")).toBe(false);
  expect(isCancelled("zenity", 1, "")).toBe(true);
});

test.runIf(process.platform === "linux")(
  "a choice, a cancel, a failure and a missing program are told apart",
  async () => {
    const bin = mkdtempSync(join(tmpdir(), "dialogs-"));
    folders.push(bin);
    const zenity = (script: string) => {
      writeFileSync(join(bin, "zenity"), `#!/bin/sh\n${script}\n`);
      chmodSync(join(bin, "zenity"), 0o755);
    };
    vi.stubEnv("PATH", bin);

    await expect(pickSaveFile(SAVE)).rejects.toThrow(
      "没有找到选择文件的对话框程序 zenity 或 kdialog",
    );
    zenity(`printf '/家/稿 件 \\n'`);
    expect(await pickDirectory("选择目录")).toBe("/家/稿 件 ");
    zenity("exit 1");
    expect(await pickDirectory("选择目录")).toBeNull();
    zenity("exit 5");
    await expect(pickDirectory("选择目录")).rejects.toThrow("文件对话框没有正常打开");
  },
);
