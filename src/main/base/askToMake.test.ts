import { expect, onTestFinished, test, vi } from "vitest";
import { askToMake } from "./askToMake.ts";

const UNANSWERED = new Error("it may have been made");

test.each<[cause: object, kind: string | null]>([
  [{ code: "ENOTFOUND", syscall: "getaddrinfo" }, "notFound"],
  [{ code: "ECONNREFUSED", syscall: "connect" }, "refused"],
  [{ code: "ETIMEDOUT", syscall: "connect" }, "unreachable"],
  [{ code: "ETIMEDOUT", errors: [{ syscall: "connect" }, { syscall: "connect" }] }, "unreachable"],
  [{ code: "UND_ERR_CONNECT_TIMEOUT" }, "unreachable"],
  [{ code: "CERT_HAS_EXPIRED" }, "certificate"],
  [{ code: "ECONNRESET" }, "refused"],
  [{ code: "ETIMEDOUT", syscall: "read" }, null],
  [{ code: "EHOSTUNREACH", syscall: "write" }, null],
  [{ code: "ECONNRESET", syscall: "read" }, null],
  [{ code: "UND_ERR_SOCKET" }, null],
  [{ code: "HPE_INVALID_CONSTANT" }, null],
])("%j: what never arrived is told from what lacks its answer only", async (cause, kind) => {
  vi.stubGlobal("fetch", async () => {
    throw new TypeError("fetch failed", { cause });
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const asked = askToMake("https://films.test/", 5000, {}, UNANSWERED);
  if (kind) await expect(asked).rejects.toMatchObject({ kind });
  else await expect(asked).rejects.toBe(UNANSWERED);
});
