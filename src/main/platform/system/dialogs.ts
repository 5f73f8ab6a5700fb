import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { basename, dirname, isAbsolute, join, resolve } from "node:path";
import type { SaveDialogOptions } from "../../base/platform.ts";
import { freeDownload } from "./downloads.ts";
import { installAdvice } from "./installAdvice.ts";
import { type Command, powerShell } from "./powerShell.ts";

/** What zenity and kdialog end with when the user cancels, and osascript after any error. */
const CANCELLED = 1;
/** What osascript says then. */
const MAC_CANCELLED = "(-128)";

/** Endings that somebody may write in the place of the proposed one. */
const TEXT_FILE = /\.(?:md|markdown|txt|json)$/i;

const MAC_PICK_FOLDER = `on run argv
  tell current application to activate
  return POSIX path of (choose folder with prompt (item 1 of argv))
end run`;

const MAC_PICK_SAVE_FILE = `on run argv
  tell current application to activate
  set startFolder to path to documents folder
  if (count argv) > 2 then set startFolder to (POSIX file (item 3 of argv)) as alias
  return POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv) default location startFolder)
end run`;

const WINDOWS_START = `$ErrorActionPreference = 'Stop'
trap { exit 2 }
[Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
Add-Type -AssemblyName System.Windows.Forms
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }`;

const WINDOWS_PICK_FOLDER = `${WINDOWS_START}
$dialog = New-Object System.Windows.Forms.FolderBrowserDialog
$dialog.Description = $env:INKWREN_DIALOG_TITLE
$dialog.ShowNewFolderButton = $true
if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Out.Write($dialog.SelectedPath) }`;

const WINDOWS_PICK_SAVE_FILE = `${WINDOWS_START}
$dialog = New-Object System.Windows.Forms.SaveFileDialog
$dialog.Title = $env:INKWREN_DIALOG_TITLE
$dialog.FileName = $env:INKWREN_DIALOG_FILE
$dialog.Filter = $env:INKWREN_DIALOG_FILTER
$dialog.InitialDirectory = [Environment]::GetFolderPath('MyDocuments')
if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Out.Write($dialog.FileName) }`;

/** The programs of a Linux desktop, its own first. */
function ownFirst(zenity: Command, kdialog: Command): Command[] {
  const kde = process.env.XDG_CURRENT_DESKTOP?.includes("KDE");
  return kde ? [kdialog, zenity] : [zenity, kdialog];
}

export function directoryDialogs(os: NodeJS.Platform, title: string): Command[] {
  if (os === "darwin") return [{ program: "osascript", args: ["-e", MAC_PICK_FOLDER, title] }];
  if (os === "win32") return [powerShell(WINDOWS_PICK_FOLDER, { INKWREN_DIALOG_TITLE: title })];
  return ownFirst(
    {
      program: "zenity",
      args: ["--file-selection", "--directory", `--title=${title}`, `--filename=${homedir()}/`],
    },
    { program: "kdialog", args: ["--title", title, "--getexistingdirectory", homedir()] },
  );
}

/** The file's name may be a path: then the dialog opens in its folder. */
export function saveFileDialogs(
  os: NodeJS.Platform,
  { title, fileName, filter }: SaveDialogOptions,
): Command[] {
  if (os === "darwin") {
    const folder = isAbsolute(fileName) ? [dirname(fileName)] : [];
    const args = ["-e", MAC_PICK_SAVE_FILE, title, basename(fileName), ...folder];
    return [{ program: "osascript", args }];
  }
  const pattern = `*.${filter.extension}`;
  if (os === "win32") {
    return [
      powerShell(WINDOWS_PICK_SAVE_FILE, {
        INKWREN_DIALOG_TITLE: title,
        INKWREN_DIALOG_FILE: fileName,
        INKWREN_DIALOG_FILTER: `${filter.name}|${pattern}`,
      }),
    ];
  }
  const proposed = resolve(homedir(), fileName);
  return ownFirst(
    {
      program: "zenity",
      args: [
        "--file-selection",
        "--save",
        "--confirm-overwrite",
        `--title=${title}`,
        `--filename=${proposed}`,
        `--file-filter=${filter.name} | ${pattern}`,
      ],
    },
    {
      program: "kdialog",
      args: ["--title", title, "--getsavefilename", proposed, `${filter.name} (${pattern})`],
    },
  );
}

export function isCancelled(program: string, exitCode: unknown, complaint: string): boolean {
  if (exitCode !== CANCELLED) return false;
  return program !== "osascript" || complaint.includes(MAC_CANCELLED);
}

let closeOpen = () => {};

/**
 * What the program printed; null when the user cancelled. The dialog that is open already lies behind the
 * window, where nobody finds it: it closes as if cancelled.
 */
function run({ program, args, env }: Command): Promise<string | null> {
  closeOpen();
  return new Promise((resolve, reject) => {
    const opened = new AbortController();
    const close = () => opened.abort();
    const options = { cwd: homedir(), env: { ...process.env, ...env }, signal: opened.signal };
    execFile(program, args, options, (error, output, complaint) => {
      process.off("exit", close);
      if (!error) resolve(output.replace(/\r?\n$/, "") || null);
      else if (opened.signal.aborted || isCancelled(program, error.code, complaint)) resolve(null);
      else reject(error);
    });
    closeOpen = close;
    // No dialog outlives the application.
    process.once("exit", close);
  });
}

const isMissing = (error: unknown) => (error as NodeJS.ErrnoException).code === "ENOENT";

function show(dialog: Command): Promise<string | null> {
  return run(dialog).catch((error) => {
    if (isMissing(error)) throw error;
    // Without the locale that the system names, some can't read their own arguments.
    return run({ ...dialog, env: { ...dialog.env, LC_ALL: "C.UTF-8" } });
  });
}

async function firstAnswer(dialogs: Command[]): Promise<string | null> {
  const missing: string[] = [];
  for (const dialog of dialogs) {
    try {
      return await show(dialog);
    } catch (error) {
      if (isMissing(error)) missing.push(dialog.program);
    }
  }
  // Other systems bring their own, and may forbid it: no package helps there.
  const advice = process.platform === "linux" && missing[0] ? `，${installAdvice(missing[0])}` : "";
  throw new Error(`系统没有打开选择文件的对话框${advice}`);
}

export async function pickDirectory(title: string): Promise<string | null> {
  const folder = await firstAnswer(directoryDialogs(process.platform, title));
  // macOS ends a folder with a slash.
  return folder && folder.length > 1 ? folder.replace(/\/$/, "") : folder;
}

/** Where no dialog opens, the file goes to the downloads: whoever saves it names its path. */
export async function pickSaveFile(options: SaveDialogOptions): Promise<string | null> {
  let path: string | null;
  try {
    path = await firstAnswer(saveFileDialogs(process.platform, options));
  } catch {
    return freeDownload(basename(options.fileName));
  }
  if (!path || TEXT_FILE.test(path)) return path;
  const whole = path.endsWith("/")
    ? join(path, basename(options.fileName))
    : `${path}.${options.filter.extension}`;
  // The dialog hasn't asked about this name.
  return existsSync(whole) ? pickSaveFile({ ...options, fileName: whole }) : whole;
}
