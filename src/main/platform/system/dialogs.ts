import { execFile } from "node:child_process";
import { homedir } from "node:os";
import { join } from "node:path";
import type { SaveDialogOptions } from "../../base/platform.ts";
import { installAdvice } from "./installAdvice.ts";
import { type Command, powerShell } from "./powerShell.ts";

/** What zenity and kdialog end with when the user cancels, and osascript after any error. */
const CANCELLED = 1;
/** What osascript says then. */
const MAC_CANCELLED = "(-128)";

const noProgram = () =>
  `没有找到选择文件的对话框程序 zenity 或 kdialog，${installAdvice("zenity")}`;

const MAC_PICK_FOLDER = `on run argv
  tell current application to activate
  return POSIX path of (choose folder with prompt (item 1 of argv))
end run`;

const MAC_PICK_SAVE_FILE = `on run argv
  tell current application to activate
  return POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv) default location (path to documents folder))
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

export function saveFileDialogs(
  os: NodeJS.Platform,
  { title, fileName, filter }: SaveDialogOptions,
): Command[] {
  if (os === "darwin") {
    return [{ program: "osascript", args: ["-e", MAC_PICK_SAVE_FILE, title, fileName] }];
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
  const proposed = join(homedir(), fileName);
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

/** What the program printed; null when the user cancelled, undefined when it isn't installed. */
function show({ program, args, env }: Command): Promise<string | null | undefined> {
  return new Promise((resolve, reject) => {
    const options = { cwd: homedir(), env: { ...process.env, ...env } };
    const child = execFile(program, args, options, (error, output, complaint) => {
      process.off("exit", close);
      if (!error) resolve(output.replace(/\r?\n$/, "") || null);
      else if (error.code === "ENOENT") resolve(undefined);
      else if (isCancelled(program, error.code, complaint)) resolve(null);
      else reject(new Error("文件对话框没有正常打开，请重试"));
    });
    // No dialog outlives the application.
    const close = () => child.kill();
    process.once("exit", close);
  });
}

async function firstAnswer(dialogs: Command[]): Promise<string | null> {
  for (const dialog of dialogs) {
    const answer = await show(dialog);
    if (answer !== undefined) return answer;
  }
  throw new Error(noProgram());
}

export async function pickDirectory(title: string): Promise<string | null> {
  const folder = await firstAnswer(directoryDialogs(process.platform, title));
  // macOS ends a folder with a slash.
  return folder && folder.length > 1 ? folder.replace(/\/$/, "") : folder;
}

export function pickSaveFile(options: SaveDialogOptions): Promise<string | null> {
  return firstAnswer(saveFileDialogs(process.platform, options));
}
