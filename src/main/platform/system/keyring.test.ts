import { randomBytes } from "node:crypto";
import { afterEach, expect, test, vi } from "vitest";
import { encryptionWith, openKeyring } from "./keyring.ts";

afterEach(() => vi.unstubAllEnvs());

test("a sealed text opens with its own key only, and unchanged only", () => {
  const encryption = encryptionWith(randomBytes(32));
  const sealed = encryption.encrypt("sk-密钥");
  expect(sealed.includes("sk-")).toBe(false);
  expect(encryption.encrypt("sk-密钥")).not.toEqual(sealed);
  expect(encryption.decrypt(sealed)).toBe("sk-密钥");

  const changed = Buffer.from(sealed);
  changed[changed.length - 1] = (changed.at(-1) ?? 0) ^ 1;
  expect(() => encryption.decrypt(changed)).toThrow();
  expect(() => encryption.decrypt(sealed.subarray(0, 20))).toThrow();
  expect(() => encryptionWith(randomBytes(32)).decrypt(sealed)).toThrow();
});

test.runIf(process.platform === "linux")("without a key store nothing is sealed", async () => {
  vi.stubEnv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere");
  const encryption = await openKeyring();
  expect(encryption.available()).toBe(false);
  expect(() => encryption.encrypt("x")).toThrow();
});
