import { execFileSync } from "node:child_process";
import { expect, test } from "vitest";
import { shellLine } from "./shellLine.ts";

test.skipIf(process.platform === "win32")("arguments arrive as they were typed", () => {
  const args = [
    "https://h/mcp?a=1&b=2",
    "两 个",
    "",
    "it's",
    'say "hi" \\',
    "a;b|c<d>(e)",
    "#1",
    "`date`",
    "C:\\x y\\",
    "\\d+",
  ];
  const script = "console.log(JSON.stringify(process.argv.slice(1)))";
  const line = shellLine("node", ["-e", script, "--", ...args, "$INKWREN_X"], "linux");
  const env = { ...process.env, INKWREN_X: "展开" };
  const seen = JSON.parse(execFileSync("/bin/sh", ["-c", line], { env, encoding: "utf8" }));
  expect(seen).toEqual([...args, "展开"]);
});

test("on Windows quotes are doubled, and backslashes before a quote", () => {
  const args = ["C:\\my files\\", 'say "hi"', "a&b", "%USERPROFILE%"];
  expect(shellLine("npx", args, "win32")).toBe(
    'npx "C:\\my files\\\\" "say ""hi""" "a&b" %USERPROFILE%',
  );
});
