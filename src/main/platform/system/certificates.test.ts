import tls from "node:tls";
import type { WorkerOptions } from "node:worker_threads";
import { expect, test, vi } from "vitest";
import { trustSystemCertificates } from "./certificates.ts";

/** Older runtimes lack what the reader beside the core asks for. */
const SYSTEM = `require("node:tls").getCACertificates = (type) => [type, "both"];`;

vi.mock("node:worker_threads", async (load) => {
  const { Worker } = await load<typeof import("node:worker_threads")>();
  return {
    Worker: class extends Worker {
      constructor(code: string, options: WorkerOptions) {
        super(SYSTEM + code, options);
      }
    },
  };
});

test("the system's certificates are trusted beside those that were", async () => {
  const setDefaultCACertificates = vi.fn();
  const getCACertificates = (type: string) => [type, "both"];
  Object.assign(tls, { getCACertificates, setDefaultCACertificates });
  trustSystemCertificates();
  await expect
    .poll(() => setDefaultCACertificates.mock.calls)
    .toEqual([[["default", "both", "system"]]]);
});
