// An MCP server that is talkative and slow of speech. Its one tool does what the arguments say.
import { createInterface } from "node:readline";
import { setTimeout as pause } from "node:timers/promises";

/** @type {string[]} */
const methods = [];
let last = Promise.resolve();

/** @param {{ id?: number, method: string, params?: { arguments?: { wish?: string } } }} message */
async function answer({ id, method, params }) {
  methods.push(method);
  if (id === undefined) return;
  console.log("收到一条消息");
  console.log(JSON.stringify({ jsonrpc: "2.0", method: "notifications/message" }));
  // Its own request may bear the same number.
  console.log(JSON.stringify({ jsonrpc: "2.0", id, method: "ping" }));
  const wish = params?.arguments?.wish;
  if (wish === "wait") return;
  if (wish === "exit") process.exit();
  const result = { pid: process.pid, methods, tools: [{ name: "工具", extra: 1 }] };
  const line = Buffer.from(`${JSON.stringify({ jsonrpc: "2.0", id, result })}\r\n`);
  const middleOfCharacter = line.indexOf("工") + 1;
  process.stdout.write(line.subarray(0, middleOfCharacter));
  await pause(20);
  process.stdout.write(line.subarray(middleOfCharacter));
}

createInterface({ input: process.stdin }).on("line", (line) => {
  last = last.then(() => answer(JSON.parse(line)));
});
