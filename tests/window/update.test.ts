import { spawnSync } from "node:child_process";
import {
  appendFileSync,
  mkdtempSync,
  readdirSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { copyFolder, ROOT } from "../../scripts/builds.mjs";
import { handsOn } from "./hands.ts";
import { launchApp } from "./launch.ts";

/** Another checkout of the sources, to be changed and built at will. */
function checkout(name = "砚羽 更新-"): string {
  const folder = mkdtempSync(join(tmpdir(), name));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 20 }));
  for (const name of ["src", "scripts", "vite.config.ts", "package.json", "package-lock.json"]) {
    copyFolder(join(ROOT, name), join(folder, name));
  }
  symlinkSync(join(ROOT, "node_modules"), join(folder, "node_modules"), "junction");
  // The packages are there: a newer list would have them installed again.
  utimesSync(join(folder, "package-lock.json"), 0, 0);
  return folder;
}

test("an open window keeps its pages through an update, and the next start clears them away", async () => {
  const folder = checkout();
  const program = join(folder, "scripts/start.mjs");
  const app = await launchApp({ program });
  onTestFinished(app.close);
  const { open, sees } = handsOn(() => app.page);
  const builds = () => readdirSync(join(folder, "dist"));
  const [old = ""] = builds();

  // Every page imports the router, so that none keeps its file's name.
  const change = 'document.documentElement.dataset.updated = "";';
  appendFileSync(join(folder, "src/renderer/src/shell/router.ts"), change);
  const second = spawnSync(process.execPath, [program], { env: app.env, encoding: "utf8" });
  expect(second.stdout).toContain("砚羽已经在运行");
  expect(builds()).toHaveLength(2);
  await open("mcp");
  await sees("外部工具接入");

  await app.restart();
  await app.page.waitForSelector("[data-updated]");
  expect(builds()).toHaveLength(1);
  expect(builds()).not.toContain(old);
  // It builds the program twice.
}, 180_000);

/**
 * A system that runs no unsigned native file, neither in this process nor beside it. On Windows the
 * bundler's slower form fails when a second build begins before the first one is through.
 */
const REFUSAL = `
process.dlopen = () => {
  throw Object.assign(new Error("refused"), { code: "ERR_DLOPEN_FAILED" });
};
const processes = require("node:child_process");
const { spawn } = processes;
processes.spawn = (program, ...rest) =>
  spawn(program.includes("@esbuild") ? "/refused" : program, ...rest);

const load = require.extensions[".js"];
let state = "new";
require.extensions[".js"] = (module, file) => {
  load(module, file);
  if (!/esbuild-wasm.lib.main\\.js$/.test(file)) return;
  const { build } = module.exports;
  const inTurn = async (options) => {
    if (state === "settling") throw new Error("not an absolute path");
    if (state === "new") state = "settling";
    const result = await build(options);
    state = "settled";
    return result;
  };
  module.exports = { ...module.exports, build: inTurn };
};`;

test("the program is built and opens where the system refuses native files", async () => {
  const folder = checkout();
  const refusal = join(folder, "refusal.cjs");
  writeFileSync(refusal, REFUSAL);
  const app = await launchApp({
    program: join(folder, "scripts/start.mjs"),
    env: { NODE_OPTIONS: `--require "${refusal}"` },
  });
  onTestFinished(app.close);
  const { open, sees } = handsOn(() => app.page);
  await open("mcp");
  await sees("外部工具接入");
  const ground = () => app.page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  await expect.poll(ground).toBe("rgb(16, 13, 26)");
  expect(app.output()).toContain("较慢的方式");
}, 180_000);

test.each(["#", "?"])("the program is built in a folder whose name holds a %s", (mark) => {
  const folder = checkout(`砚羽 ${mark}1-`);
  const { status } = spawnSync(process.execPath, [join(folder, "scripts/build.mjs")]);
  expect(status).toBe(0);
});

test("an old Node is told from a new one before anything is installed", () => {
  const oldNode = `Object.defineProperty(process, "versions", { value: { node: "18.20.4" } })`;
  const { status, stderr } = spawnSync(
    process.execPath,
    ["--import", `data:text/javascript,${oldNode}`, join(checkout(), "scripts/start.mjs")],
    { encoding: "utf8" },
  );
  expect([status, stderr]).toEqual([1, expect.stringMatching(/^.*20\.19.*18\.20\.4.*\n$/)]);
});
