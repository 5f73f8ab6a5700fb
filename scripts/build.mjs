// node scripts/build.mjs [folder]
import { existsSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { copyFolder, presentBuild, ROOT } from "./builds.mjs";

const RENDERER = join(ROOT, "src/renderer");

/** A system that refuses unsigned native files still runs the bundler's slower form. */
async function openBundler() {
  try {
    const native = await import("esbuild");
    await native.transform("");
    return native;
  } catch (cause) {
    const slow = await import("esbuild-wasm").catch(() => {
      const advice = "请删除 node_modules 文件夹后重新启动";
      throw new Error(`系统没有让 esbuild 运行，也没有能代替它的程序，${advice}。`, { cause });
    });
    console.log("系统没有让 esbuild 运行，改用较慢的方式构建，大约需要半分钟……");
    // While it finds out on which system it runs, a second build would take Windows for another one.
    await slow.build({ stdin: { contents: "" }, write: false });
    return slow;
  }
}

const bundler = openBundler();

/** @param {import("esbuild").BuildOptions} options */
async function bundle(options) {
  const { build } = await bundler;
  await build({ absWorkingDir: ROOT, bundle: true, logLevel: "silent", ...options });
}

/** Null where the system refuses one of its native files, or where it would lose its way. */
async function openVite() {
  if (/[#?]/.test(ROOT)) return null;
  try {
    const vite = await import("vite");
    // Vite itself finds out in the middle of a build, and ends the process.
    createRequire(import.meta.resolve("vite"))("lightningcss");
    return vite;
  } catch {
    return null;
  }
}

/** @param {string} outDir */
async function buildUi(outDir) {
  const vite = await openVite();
  if (!vite) return bundleUi(outDir);
  const configFile = join(ROOT, "vite.config.ts");
  await vite.build({ configFile, logLevel: "warn", build: { outDir } });
}

/** The same pages as one script and one style sheet. @param {string} outdir */
async function bundleUi(outdir) {
  await bundle({
    entryPoints: [join(RENDERER, "src/main.tsx")],
    outdir,
    minify: true,
    format: "esm",
    target: "chrome111",
    jsx: "automatic",
  });
  copyFolder(join(RENDERER, "public"), outdir);
  const page = readFileSync(join(RENDERER, "index.html"), "utf8")
    .replace("./src/main.tsx", "./main.js")
    .replace("</body>", '<link rel="stylesheet" href="./main.css" /></body>');
  writeFileSync(join(outdir, "index.html"), page);
}

/** @param {string} outdir */
async function buildMain(outdir) {
  await bundle({
    entryPoints: [
      "src/main/main.ts",
      "src/main/platform/browser/findBrowser.ts",
      "src/main/selfcheck/mockMcpServer.ts",
      "scripts/demoServer.ts",
    ],
    entryNames: "[name]",
    outdir,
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
  });
  await bundle({
    entryPoints: { bridge: "src/bridge/boot.ts" },
    outdir,
    minify: true,
    format: "iife",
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
  await buildWhole(resolve(process.argv[2] ?? presentBuild()));
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
