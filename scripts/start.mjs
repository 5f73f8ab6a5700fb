import { runCore } from "./core.mjs";
import { prepare } from "./setup.mjs";

await prepare();
await runCore();
