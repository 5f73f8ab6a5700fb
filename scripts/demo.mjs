// npm run demo: the built pages for any browser, where a demo answers in the core's place.
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { prepare } from "./setup.mjs";

// The same one whenever it is free: what somebody tries out is stored by the browser under the address.
const PORT = 4715;

const program = await prepare({ withoutWindow: true });
/** @type {typeof import("./demoServer.ts")} */
const { serveOrFindDemo } = await import(pathToFileURL(join(program, "main/demoServer.js")).href);
const { address, isRunning } = await serveOrFindDemo(program, PORT);
console.log(
  isRunning
    ? `演示已经在运行，在浏览器里打开 ${address}。`
    : `在浏览器里打开 ${address}，按 Ctrl+C 结束。`,
);
