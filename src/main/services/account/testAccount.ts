import { randomBytes } from "node:crypto";
import { onTestFinished, vi } from "vitest";
import {
  type MockGateway,
  type MockGatewayOptions,
  startMockGateway,
} from "../../selfcheck/mockGateway.ts";
import { newDataRoot, startTestCore, type TestCore } from "../../testing/testCore.ts";

export const USER = { username: "砚友", password: "mima-123456" };

export interface TestAccount {
  gateway: MockGateway;
  core: TestCore;
  /** The next run on the same data, with the key store locked if so wanted. */
  restart(options?: { locked: boolean }): Promise<TestCore>;
  /** How often the gateway was asked since the last count. */
  count(call: string): number;
}

/** The core beside a gateway of the test's own, where the user is registered. */
export async function startTestAccount(options?: MockGatewayOptions): Promise<TestAccount> {
  const gateway = await startMockGateway(options);
  onTestFinished(gateway.close);
  vi.stubEnv("TM_GATEWAY_BASE", gateway.origin);
  onTestFinished(() => void vi.unstubAllEnvs());
  const root = newDataRoot();
  const ring = randomBytes(32);
  const core = await startTestCore(root, ring);
  await core.invoke("account.register", USER);
  return {
    gateway,
    core,
    restart: ({ locked } = { locked: false }) => startTestCore(root, locked ? undefined : ring),
    count(call) {
      const asked = gateway.calls.filter((made) => made === call).length;
      gateway.calls.length = 0;
      return asked;
    },
  };
}
