import { join } from "node:path";
import { prepare } from "./setup.mjs";
import { ROOT } from "./targets.mjs";

await prepare({ forTests: true });
const { runnerImport } = await import("vite");
await runnerImport(join(ROOT, "tests/bench/run.ts"));
