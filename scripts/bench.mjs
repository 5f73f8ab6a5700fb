import { prepare } from "./setup.mjs";

await prepare({ forTests: true });
const { register } = await import("tsx/esm/api");
register();
await import("../tests/bench/run.ts");
