import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { expect, test } from "vitest";
import { timeLimit } from "./http.ts";

test("a time limit joined with a signal survives garbage collection", async () => {
  setFlagsFromString("--expose-gc");
  const collectGarbage: () => void = runInNewContext("gc");
  const signal = timeLimit(100, new AbortController().signal);
  const ended = new Promise((resolve) => signal.addEventListener("abort", resolve));
  await new Promise((resolve) => setTimeout(resolve, 10));
  collectGarbage();
  await ended;
  expect(signal.reason).toMatchObject({ name: "TimeoutError" });
});
