import { runCore } from "./core.mjs";
import { prepare } from "./setup.mjs";

// The self-check opens no window.
await runCore(await prepare({ withoutWindow: process.env.TM_SMOKE?.trim() === "1" }));
