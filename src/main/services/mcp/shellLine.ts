import { existsSync, statSync } from "node:fs";
import type { Platform } from "../../base/platform.ts";

/** Words that mean themselves in every shell. */
const PLAIN = /^[\w@%+:./\\-]+$/;
/** What Windows adds to a program's name. */
const PROGRAM_ENDINGS = ["", ".exe", ".cmd", ".bat"];

/** The line that has the system's shell start a program. Each argument arrives as it was typed, but for
 * the system's variables and a leading "~/", which are filled in here: the shell is left nothing to do.
 * The command is the shell's own, unless the whole of it names a file. */
export function shellLine(command: string, args: readonly string[], os: Platform["os"]): string {
  const [filledIn, quoted, endings] =
    os === "win32"
      ? [withWindowsVariables, quotedForWindows, PROGRAM_ENDINGS]
      : [withVariables, quotedForPosix, [""]];
  const path = filledIn(command);
  const isFile = endings.some((ending) => isFileAt(path + ending));
  const program = isFile ? quoted(path) : command;
  return [program, ...args.map((arg) => quoted(filledIn(arg)))].join(" ");
}

function isFileAt(path: string): boolean {
  return existsSync(path) && statSync(path).isFile();
}

function withVariables(text: string): string {
  return text.replace(/^~(?=\/|$)|\$(?:([a-z_]\w*)|\{([a-z_]\w*)\})/gi, (typed, name, braced) =>
    typed === "~" ? (variable("HOME") ?? typed) : (variable(name ?? braced) ?? ""),
  );
}

/** One that isn't set stays as it was typed, as everywhere on Windows. */
function withWindowsVariables(text: string): string {
  return text.replace(/%([^%]+)%/g, (typed, name) => variable(name) ?? typed);
}

function variable(name: string): string | undefined {
  return Object.hasOwn(process.env, name) ? process.env[name] : undefined;
}

function quotedForPosix(text: string): string {
  return `'${text.replaceAll("'", "'\\''")}'`;
}

/** Programs read a doubled quote as one, and backslashes only before a quote in pairs. Words that need
 * no quotes get none: some scripts of Windows can't read them. */
function quotedForWindows(text: string): string {
  if (PLAIN.test(text)) return text;
  return `"${text.replace(/(\\*)"/g, '$1$1""').replace(/\\+$/, "$&$&")}"`;
}
