import { expect, test } from "vitest";
import { RequestFailure } from "../../base/httpFailure.ts";
import { readAnswer } from "./readAnswer.ts";

const event = (payload: object) => `data: ${JSON.stringify(payload)}\n\n`;
const delta = (fields: object, end = {}) => event({ choices: [{ delta: fields, ...end }] });
const call = (index: unknown, args: string, name?: string) => ({
  ...(index !== undefined && { index }),
  function: { arguments: args, ...(name && { name }) },
});
const calls = (...entries: object[]) => delta({ tool_calls: entries });
const END = delta({}, { finish_reason: "tool_calls" });

/** The answer to a request whose connection breaks at the end, if that is wanted. */
function read(text: string, breaks = false, longest?: number) {
  async function* pieces() {
    yield new TextEncoder().encode(text);
    if (breaks) throw new RequestFailure("连接中断", "reset");
  }
  return readAnswer(pieces(), longest);
}

const MOVE = { name: "move", args: '{"x":1}' };
const FOLD = { name: "fold", args: '{"y":2}' };

test.each<[string, string]>([
  [
    "in pieces, one between the other's",
    calls(call(0, "", "move"), call(1, '{"y"', "fold")) +
      calls(call(0, '{"x":')) +
      calls(call(1, ":2}"), call(0, "1}")),
  ],
  [
    "whole, all with one number",
    calls(call(0, MOVE.args, "move")) + calls(call(0, FOLD.args, "fold")),
  ],
  [
    "whole, without numbers",
    calls(call(undefined, MOVE.args, "move"), call(undefined, FOLD.args, "fold")),
  ],
])("reads calls that come %s", async (_, text) => {
  const { calls: read1, isCutOff } = await read(text + END);
  expect(read1).toMatchObject([MOVE, FOLD]);
  expect(isCutOff).toBe(false);
});

test("reads a call as older servers send it, and those of a whole answer", async () => {
  const older = delta({ function_call: { name: "move", arguments: '{"x"' } });
  const rest = delta({ function_call: { arguments: ":1}" } });
  expect((await read(older + rest + END)).calls).toMatchObject([MOVE]);
  const message = { content: null, tool_calls: [call(undefined, MOVE.args, "move")] };
  const whole = { choices: [{ message, finish_reason: "length" }] };
  expect(await read(JSON.stringify(whole))).toMatchObject({
    text: "",
    isCutOff: true,
    calls: [MOVE],
  });
});

test("calls that have come outlive what ends the answer", async () => {
  const begun = calls(call(0, MOVE.args, "move"));
  const dropped = { calls: [MOVE], isCutOff: true, isDropped: true };
  expect(await read(begun)).toMatchObject(dropped);
  expect(await read(begun, true)).toMatchObject(dropped);
  expect(await read(begun + event({ error: { message: "no credit" } }))).toMatchObject(dropped);
  const endless = await read(calls(call(0, "一".repeat(200), "move")), false, 100);
  expect(endless).toMatchObject({ calls: [{ name: "move" }], isEndless: true });
  await expect(read(delta({ content: "夜" }), true)).rejects.toThrow("连接中断");
});

test("a failure that is told in the place of an answer counts only if none comes", async () => {
  const role = delta({ role: "assistant", content: "" });
  const failure = event({ code: "Arrearage", message: "Access denied" });
  await expect(read(role + failure)).rejects.toMatchObject({ said: "Access denied" });
  expect(await read(failure + delta({ content: "夜" }) + END)).toMatchObject({ text: "夜" });
  const empty = delta({}, { finish_reason: "stop" }) + event({ usage: { total_tokens: 9 } });
  expect(await read(empty)).toEqual({ text: "", isCutOff: false });
});
