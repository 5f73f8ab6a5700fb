// node scripts/build.mjs [folder]
import { cpSync, existsSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { presentBuild, ROOT } from "./builds.mjs";

const RENDERER = join(ROOT, "src/renderer");

/** A system that refuses unsigned native files still runs the bundler's slower form. */
async function openBundler() {
  try {
    const native = await import("esbuild");
    await native.transform("");
    return native;
  } catch (error) {
    return import("esbuild-wasm").catch(() => {
      throw error;
    });
  }
}

const bundler = openBundler();

/** @param {import("esbuild").BuildOptions} options */
async function bundle(options) {
  const { build } = await bundler;
  await build({ absWorkingDir: ROOT, bundle: true, logLevel: "silent", ...options });
}

/** @param {string} outDir */
async function buildUi(outDir) {
  try {
    const { build } = await import("vite");
    await build({
      configFile: join(ROOT, "vite.config.ts"),
      logLevel: "silent",
      build: { outDir },
    });
  } catch (error) {
    // It is made of native files, and finds its way in no path with a "#".
    console.log("改用另一种方式构建，大约需要半分钟……");
    await bundleUi(outDir).catch(() => {
      throw error;
    });
  }
}

/** The same pages as one script and one style sheet. @param {string} outdir */
async function bundleUi(outdir) {
  await bundle({
    entryPoints: [join(RENDERER, "src/main.tsx")],
    outdir,
    minify: true,
    format: "esm",
    target: "chrome111",
  });
  cpSync(join(RENDERER, "public"), outdir, { recursive: true });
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

/** The native file that the system didn't let run, where that is why. @param {unknown} error */
function refusedFile(error) {
  for (let reason = error; reason instanceof Error; reason = reason.cause) {
    const isRefusal = "code" in reason && reason.code === "ERR_DLOPEN_FAILED";
    const file = /[^\\/]+\.(?:node|exe)\b/.exec(reason.message)?.[0];
    if (file && (isRefusal || reason.message.includes("spawn"))) return file;
  }
}

// A test runner that has this built says "test", and would get React's slow development form.
process.env.NODE_ENV = "production";
try {
  await buildWhole(process.argv[2] ?? presentBuild());
} catch (error) {
  const file = refusedFile(error);
  if (file) console.error(`没有构建成功：系统不允许运行 ${file}。`);
  else console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
