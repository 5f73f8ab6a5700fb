import { randomBytes } from "node:crypto";
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { encryptionWith, keyOnWindows, openKeyring } from "./keyring.ts";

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

/** Seals by putting a word in front. It ends with an error when it finds the key among its arguments. */
const POWERSHELL = `#!/usr/bin/env node
const script = Buffer.from(process.argv.at(-1), "base64").toString("utf16le");
const given = Buffer.from(process.env.INKWREN_GIVEN, "base64");
const isSealed = given.subarray(0, 6).toString() === "sealed";
if (script.includes(process.env.INKWREN_GIVEN)) process.exit(1);
if (script.includes("::Unprotect(") && !isSealed) process.exit(3);
const made = isSealed ? given.subarray(6) : Buffer.concat([Buffer.from("sealed"), given]);
process.stdout.write(made.toString("base64"));
`;

/** A machine whose key store works or not, with the system's own data protection. */
function windowsMachine() {
  const folder = mkdtempSync(join(tmpdir(), "inkwren-windows-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  vi.stubEnv("LOCALAPPDATA", folder);
  if (process.platform !== "win32") {
    vi.stubEnv("SystemRoot", join(folder, "Windows"));
    const program = "Windows\\System32\\WindowsPowerShell\\v1.0\\powershell.exe";
    writeFileSync(join(folder, program), POWERSHELL, { mode: 0o755 });
  }
  let stored: Buffer | undefined;
  const file = join(folder, "Inkwren", "storage-key");
  return {
    file,
    start: (store: "works" | "no client" | "no answer") =>
      keyOnWindows(async (newKey) => {
        if (store !== "works") return store;
        stored ??= newKey;
        return stored ?? "no key";
      }),
  };
}

test.each([
  ["no client", "works"],
  ["works", "no client"],
] as const)("on Windows the key of a run with %j is that of one with %j", async (first, then) => {
  const { file, start } = windowsMachine();
  const key = await start(first);
  expect(key).toHaveLength(32);
  await expect.poll(() => existsSync(file), { timeout: 5000 }).toBe(true);
  for (const store of [first, then, "no answer", first] as const) {
    expect(await start(store)).toEqual(key);
  }
});

test("on Windows a new key is made only where none can be left", async () => {
  const { file, start } = windowsMachine();
  expect(await start("no answer")).toBeNull();
  const key = await start("no client");
  writeFileSync(file, JSON.stringify("b3RoZXI="));
  const next = await start("no client");
  expect(next).toHaveLength(32);
  expect(next).not.toEqual(key);
  expect(readdirSync(join(file, ".."))).toEqual(["storage-key", "storage-key.damaged"]);
});
