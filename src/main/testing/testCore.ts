import { mkdtempSync, readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { type Core, startCore } from "../core.ts";
import { type HeadlessPlatform, headlessPlatform } from "../platform/headless.ts";

export interface TestCore extends Core {
  platform: HeadlessPlatform;
  /** A path under the data root. */
  path(...names: string[]): string;
  readJson(...names: string[]): unknown;
}

/** A data root of the test's own, removed after it. */
export function newDataRoot(): string {
  const root = mkdtempSync(join(tmpdir(), "inkwren-test-"));
  // A core that nobody ended may still be writing there.
  onTestFinished(() => rm(root, { recursive: true, force: true, maxRetries: 20 }));
  return root;
}

/** The core without a browser. Started again on the same data root it is the next run. */
export async function startTestCore(
  userDataDir = newDataRoot(),
  encryptionKey?: Buffer,
): Promise<TestCore> {
  const platform = headlessPlatform({ userDataDir, encryptionKey });
  const core = await startCore(platform);
  const path = (...names: string[]) => join(userDataDir, ...names);
  const readJson = (...names: string[]) => JSON.parse(readFileSync(path(...names), "utf8"));
  return { ...core, platform, path, readJson };
}
