/*
 * Checks the commands built for each system as plain data, and on Linux runs them for real against
 * a shell script named zenity. That script is found through a stubbed PATH, so its output and exit
 * code stand for what a user does in the dialog. Environment stubs, mocks and folders last for one
 * test and are undone after it.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, describe, expect, test, vi } from "vitest";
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
  vi.restoreAllMocks();
  // splice empties the list as well, so that the next test doesn't remove the same folder again
  // and fail.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

test.each(["darwin", "win32", "linux"] as const)("outside texts never become code on %s", (os) => {
  for (const dialog of [...directoryDialogs(os, TRICKY), ...saveFileDialogs(os, SAVE)]) {
    const script =
      dialog.args[dialog.args.findIndex((arg) => arg === "-e" || arg === "-EncodedCommand") + 1];
    // PowerShell takes its script as base64 of UTF-16, osascript as plain text: both readings are
    // searched, whichever applies.
    const code = [script, Buffer.from(script ?? "", "base64").toString("utf16le")];
    if (os !== "linux") for (const text of code) expect(text).not.toContain("calc");
    // The text must still arrive, as an argument or in the environment.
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

test("Windows may forbid PowerShell: there is nothing to install then", async () => {
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  vi.stubEnv("SystemRoot", "/nowhere");
  // The message ends with this word because advice to install something is added on Linux alone.
  await expect(pickDirectory("选择目录")).rejects.toThrow(/对话框$/);
});

/** A home of its own, in which the desktop's only dialog program does what the script says. */
function desktopWith(script?: string) {
  const home = mkdtempSync(join(tmpdir(), "dialogs-"));
  folders.push(home);
  vi.stubEnv("HOME", home);
  vi.stubEnv("XDG_CONFIG_HOME", home);
  // No other program can be found now, so kdialog is missing and the scripts get by with what the
  // shell has built in, or with full paths.
  vi.stubEnv("PATH", home);
  vi.stubEnv("LC_ALL", "");
  const zenity = (text: string) =>
    writeFileSync(join(home, "zenity"), `#!/bin/sh\n${text}\n`, { mode: 0o755 });
  if (script) zenity(script);
  return { home, zenity };
}

describe.runIf(process.platform === "linux")("on a Linux desktop", () => {
  test("a choice, a cancel and a failure are told apart", async () => {
    // Only the line end is cut from the output: the space before it belongs to the folder's name.
    const { zenity } = desktopWith(`printf '/家/稿 件 \\n'`);
    expect(await pickDirectory("选择目录")).toBe("/家/稿 件 ");
    zenity("exit 1");
    expect(await pickDirectory("选择目录")).toBeNull();
    // Any code but 1 is a failure. zenity is tried again with another locale and fails again, then
    // kdialog isn't found, which is why the advice names that one.
    zenity("exit 5");
    await expect(pickDirectory("选择目录")).rejects.toThrow(
      /没有打开.*对话框，请先.*安装.*kdialog/,
    );
  });

  test("a dialog that fails in the system's language opens in another", async () => {
    desktopWith(`[ "$LC_ALL" = C.UTF-8 ] || exit 255; echo /书.md`);
    expect(await pickSaveFile(SAVE)).toBe("/书.md");
  });

  test("without a dialog a file goes to the downloads, under a free name", async () => {
    const { home } = desktopWith();
    mkdirSync(join(home, "下载"));
    writeFileSync(join(home, "user-dirs.dirs"), 'XDG_DOWNLOAD_DIR="$HOME/下载"\n');
    // The first round leaves a file behind, so the second has to move on to "(1)".
    for (const name of ["山海.md", "山海 (1).md"]) {
      const path = await pickSaveFile({ ...SAVE, fileName: "山海.md" });
      expect(path).toBe(join(home, "下载", name));
      writeFileSync(path ?? "", "");
    }
  });

  test("a name without its ending gets it, and the dialog asks about a file of that name", async () => {
    // The script looks for an argument that ends in 名.md. The first save has none and gets 书名,
    // which becomes 书名.md and is free. In the second that file exists, so the dialog opens again
    // with its path as the proposal, and the answer 另一本.txt stays as it is because .txt is a known
    // ending.
    const { home } = desktopWith(`for last; do
      case $last in *名.md) echo "$HOME/另一本.txt"; exit;; esac
    done
    echo "$HOME/书名"`);
    expect(await pickSaveFile(SAVE)).toBe(join(home, "书名.md"));
    writeFileSync(join(home, "书名.md"), "");
    expect(await pickSaveFile(SAVE)).toBe(join(home, "另一本.txt"));
  });

  test("a folder in the place of a name takes the file under the proposed one", async () => {
    desktopWith("echo /稿件/");
    expect(await pickSaveFile({ ...SAVE, fileName: "山海.md" })).toBe("/稿件/山海.md");
  });

  test("a second dialog closes the first one, which counts as cancelled", async () => {
    // exec puts sleep in the place of the shell, so closing the dialog ends the very process that
    // keeps its output open.
    const { home, zenity } = desktopWith(`echo > "$HOME/open"; exec /bin/sleep 60`);
    const first = pickSaveFile(SAVE);
    // The script may be replaced only once the first dialog runs, else that one would print the
    // second path.
    await expect.poll(() => existsSync(join(home, "open"))).toBe(true);
    zenity("echo /second.md");
    expect(await pickSaveFile(SAVE)).toBe("/second.md");
    expect(await first).toBeNull();
  });
});
