// npm run demo: the built pages for any browser, where a demo answers in the core's place.
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { prepare } from "./setup.mjs";

// Always the same one: what somebody tries out is stored by the browser under the address.
const PORT = 4715;

const program = await prepare({ withoutWindow: true });
/** @type {typeof import("./demoServer.ts")} */
const { serveDemo } = await import(pathToFileURL(join(program, "main/demoServer.js")).href);
try {
  console.log(`在浏览器里打开 ${await serveDemo(program, PORT)}，按 Ctrl+C 结束。`);
} catch (error) {
  console.error(`端口 ${PORT} 打不开，也许演示已经在运行：${error}`);
  process.exitCode = 1;
}
