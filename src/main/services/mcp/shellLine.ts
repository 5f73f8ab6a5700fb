import type { Platform } from "../../base/platform.ts";

/** Blanks end a word, quotes begin one, and the rest would be taken for the shell's own signs. */
const NEEDS_QUOTES = /[\s"'`&|;<>()\\]|^#|^$/;

/** The line that has the system's shell start a program: each argument arrives as it was typed, but
 * for variables ("$", "%"), which the shell fills in. The command stands as it was written. */
export function shellLine(command: string, args: readonly string[], os: Platform["os"]): string {
  const quoted = os === "win32" ? quotedForWindows : quotedForPosix;
  return [command, ...args.map((arg) => (NEEDS_QUOTES.test(arg) ? quoted(arg) : arg))].join(" ");
}

function quotedForPosix(arg: string): string {
  return `"${arg.replace(/["\\`]/g, "\\$&")}"`;
}

/** Programs read a doubled quote as one, and backslashes only before a quote in pairs. */
function quotedForWindows(arg: string): string {
  return `"${arg.replace(/(\\*)"/g, '$1$1""').replace(/\\+$/, "$&$&")}"`;
}
