// node scripts/build.mjs [folder]
import { existsSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { build as bundle } from "esbuild";
import { build as buildPages } from "vite";
import { presentBuild, ROOT } from "./builds.mjs";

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
    // These are read once, at the start: a later update of the packages takes nothing away.
    external: ["@napi-rs/*", "undici"],
    // Some packages are CommonJS and ask for Node's own modules in its way.
    banner: {
      js: 'const require = process.getBuiltinModule("node:module").createRequire(import.meta.url);',
    },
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

const RETRIES = 40;
const RETRY_PAUSE_MS = 100;

/** No half-built program is ever started. @param {string} build */
async function buildWhole(build) {
  const fresh = `${build}.${process.pid}`;
  await Promise.all([buildUi(join(fresh, "ui")), buildMain(join(fresh, "main"))]);
  for (let retry = 0; ; retry += 1) {
    try {
      renameSync(fresh, build);
      return;
    } catch (error) {
      // Somebody else built the same meanwhile; or a virus scanner holds new files for a moment.
      if (existsSync(build)) return rmSync(fresh, { recursive: true, force: true, maxRetries: 10 });
      if (retry === RETRIES) throw error;
      await pause(RETRY_PAUSE_MS);
    }
  }
}

// A test runner that has this built says "test", and would get React's slow development form.
process.env.NODE_ENV = "production";
try {
  await buildWhole(process.argv[2] ?? presentBuild());
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
