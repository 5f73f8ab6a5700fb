// npm test: what can be checked at the same time is; the real windows come last and undisturbed.
import { spawn } from "node:child_process";
import { join } from "node:path";
import { ROOT } from "./builds.mjs";
import { prepare } from "./setup.mjs";

const COLORS = process.stdout.isTTY;

/** @type {Record<string, string>} */
const TOOLS = {
  biome: "@biomejs/biome/bin/biome",
  tsc: "typescript/bin/tsc",
  vitest: "vitest/vitest.mjs",
};

/** @param {string} title @param {string} tool @param {string[]} args @returns {Promise<boolean>} */
function check(title, tool, ...args) {
  const started = performance.now();
  const script = join(ROOT, "node_modules", TOOLS[tool] ?? "");
  const child = spawn(process.execPath, [script, ...args], {
    cwd: ROOT,
    env: { ...process.env, [COLORS ? "FORCE_COLOR" : "NO_COLOR"]: "1" },
  });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding("utf8").on("data", (text) => {
      output += text;
    });
  }
  return new Promise((resolve) => {
    child.on("close", (code) => {
      const seconds = ((performance.now() - started) / 1000).toFixed(1);
      console.log(`${code === 0 ? "✓" : "✗"} ${title}（${seconds} 秒）`);
      if (code !== 0 || tool === "vitest") console.log(output.trimEnd());
      resolve(code === 0);
    });
  });
}

await prepare({ forTests: true });
const results = await Promise.all([
  check("格式与规范", "biome", "ci", "--error-on-warnings", `--colors=${COLORS ? "force" : "off"}`),
  check("类型", "tsc", "--noEmit"),
  check("单元测试", "vitest", "run", "--project", "unit"),
]);
// The windows are watched through a shell script in the browser's place.
if (process.platform === "win32") console.log("- 窗口测试只在 Linux 和 macOS 上运行");
else results.push(await check("窗口测试", "vitest", "run", "--project", "window"));
process.exitCode = results.every(Boolean) ? 0 : 1;
