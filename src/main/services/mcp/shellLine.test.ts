/*
 * Has /bin/sh run the lines that shellLine builds and compares the arguments the program receives
 * with those typed; the line for Windows is only compared as text. Both tests rely on environment
 * variables that are set before each test and restored after it.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { newDataRoot } from "../../testing/testCore.ts";
import { shellLine } from "./shellLine.ts";

beforeEach(() => {
  vi.stubEnv("INKWREN_X", "两 份; `date` ");
  vi.stubEnv("HOME", "/home/张 三");
});
afterEach(() => void vi.unstubAllEnvs());

const inBraces = (text: string) => `$\{${text}}`;

test.skipIf(process.platform === "win32")("arguments arrive as they were typed", () => {
  // Nothing here may be filled in: "$1" is no variable name, "~x" has no slash after the tilde,
  // and in "a=~/b" the tilde doesn't lead.
  const typed = [
    ...["https://h/mcp?a=1&b=2", "两 个", "", "it's", 'say "hi" \\', "a;b|c<d>(e)", "#1"],
    ...["package@^1.2.0", "*", "/?tc", "[a-z]*", "{a,b}", "C:\\x y\\", "\\d+$", "a=~/b", "~x"],
    ...["`date`", "$(date)", "$((1+1))", inBraces("HOME:-$(date)"), "$1", "!!"],
  ];
  const filledIn = { $INKWREN_X: "两 份; `date` ", "~/a b": "/home/张 三/a b", "~": "/home/张 三" };
  const script = "console.log(JSON.stringify(process.argv.slice(1)))";
  const program = join(newDataRoot(), "我的 工具", "node $(1)");
  mkdirSync(join(program, ".."));
  symlinkSync(process.execPath, program);
  const args = [
    "-e",
    script,
    "--",
    ...typed,
    ...Object.keys(filledIn),
    `--a=${inBraces("INKWREN_X")}$NONE.`,
  ];
  // The bare "node" is left for the shell to find, while the path names a file and must be quoted
  // because of its space and "$(1)".
  for (const command of ["node", program]) {
    const line = shellLine(command, args, "linux");
    const seen = JSON.parse(execFileSync("/bin/sh", ["-c", line], { encoding: "utf8" }));
    expect(seen).toEqual([...typed, ...Object.values(filledIn), "--a=两 份; `date` ."]);
  }
});

test("on Windows quotes are doubled, and backslashes before a quote", () => {
  // The first argument ends in one backslash, which is doubled so that it doesn't swallow the
  // closing quote. The unset %NONE% stays as typed.
  const args = ["C:\\my files\\", 'say "hi"', "a&b", "-y", "a@^1.2.0", "%INKWREN_X%\\", "%NONE%"];
  expect(shellLine("npx", args, "win32")).toBe(
    'npx "C:\\my files\\\\" "say ""hi""" "a&b" -y "a@^1.2.0" "两 份; `date` \\\\" %NONE%',
  );
});
