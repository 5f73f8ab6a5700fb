// node scripts/build.mjs [ui] [main]
import { renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { build as bundle } from "esbuild";
import { build as buildPages } from "vite";
import { ROOT, saveStamp, stampOf } from "./targets.mjs";

/** @param {string} outDir */
function buildUi(outDir) {
  const configFile = join(ROOT, "vite.config.ts");
  return buildPages({ configFile, logLevel: "warn", build: { outDir } });
}

/** @param {string} outdir */
async function buildMain(outdir) {
  await bundle({
    absWorkingDir: ROOT,
    entryPoints: [
      "src/main/main.ts",
      "src/main/platform/browser/findBrowser.ts",
      "src/main/selfcheck/mockMcpServer.ts",
    ],
    entryNames: "[name]",
    outdir,
    bundle: true,
    splitting: true,
    platform: "node",
    format: "esm",
    target: "node20",
    external: ["@napi-rs/*", "undici", "yauzl"],
    logLevel: "silent",
  });
  await bundle({
    absWorkingDir: ROOT,
    entryPoints: { bridge: "src/bridge/boot.ts" },
    outdir,
    bundle: true,
    minify: true,
    format: "iife",
    logLevel: "silent",
  });
}

/** @type {Record<string, (outDir: string) => Promise<unknown>>} */
const BUILDERS = { ui: buildUi, main: buildMain };

const RETRIES = 40;
const RETRY_PAUSE_MS = 100;

/** A virus scanner holds new files for a moment. @param {string} folder @param {string} fresh */
async function replaceFolder(folder, fresh) {
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  for (let retry = 0; ; retry += 1) {
    try {
      return renameSync(fresh, folder);
    } catch (error) {
      if (retry === RETRIES) throw error;
      await pause(RETRY_PAUSE_MS);
    }
  }
}

/**
 * The finished folder takes the old one's place: no half-built program is ever started.
 * @param {string} target
 */
async function rebuild(target) {
  const finished = join(ROOT, "dist", target);
  const fresh = `${finished}.${process.pid}`;
  const stamp = stampOf(target);
  await BUILDERS[target]?.(fresh);
  await replaceFolder(finished, fresh);
  saveStamp(target, stamp);
}

// A test runner that has this built says "test", and would get React's slow development form.
process.env.NODE_ENV = "production";
const wanted = process.argv.slice(2);
try {
  await Promise.all((wanted.length > 0 ? wanted : Object.keys(BUILDERS)).map(rebuild));
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
