import { join } from "node:path";
import { ROOT } from "./builds.mjs";
import { prepare } from "./setup.mjs";

await prepare({ forTests: true });
const { runnerImport } = await import("vite");
await runnerImport(join(ROOT, "tests/bench/run.ts"));
