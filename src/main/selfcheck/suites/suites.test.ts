import { expect, onTestFinished, test, vi } from "vitest";
import { startTestCore } from "../../testing/testCore.ts";
import { report } from "../check.ts";
import type { MockLlmOptions } from "../mockLlm.ts";
import { accountSmoke } from "./account.ts";
import { pipelineSmoke } from "./pipeline.ts";

/** The model server of the suites, which refuses the question in the chat. */
vi.mock("../mockLlm.ts", async (original) => {
  const { startMockLlm, ...others } = await original<typeof import("../mockLlm.ts")>();
  const reply: MockLlmOptions["reply"] = ({ messages }) =>
    messages.at(-1)?.content.includes("节奏怎么样") ? { status: 400, body: "busy" } : undefined;
  return { ...others, startMockLlm: () => startMockLlm({ reply }) };
});

test("a failure that became a chat message is no reply", async () => {
  await startTestCore();
  await pipelineSmoke();
  expect(report().text).toMatch(/FAIL {2}chat\.stream — .*HTTP 400/);
});

test("each run has a gateway and a password of its own", async () => {
  await startTestCore();
  const send = globalThis.fetch;
  const registered: { address: string; password: string }[] = [];
  vi.stubGlobal("fetch", async (address: string, init?: RequestInit) => {
    if (address.endsWith("/api/status")) return send(address, init);
    if (address.endsWith("/api/user/register")) {
      registered.push({ address, password: JSON.parse(String(init?.body)).password });
    }
    throw new Error("What follows doesn't matter here.");
  });
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.unstubAllEnvs();
  });
  for (let run = 0; run < 2; run += 1) {
    vi.stubEnv("TM_GATEWAY_BASE", undefined);
    await accountSmoke().catch(() => {});
  }
  const [first, second] = registered;
  expect(first?.password).toMatch(/^[a-z]{5}\d{6}$/);
  expect(second?.password).not.toBe(first?.password);
  expect(second?.address).not.toBe(first?.address);
});
