import { execFile } from "node:child_process";
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { createRequire } from "node:module";
import type { StringEncryption } from "../../base/platform.ts";
import { hasProtectedKey, keepProtectedKey, readProtectedKey } from "./protectedKey.ts";

const CIPHER = "aes-256-gcm";
const KEY_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;
const ANSWER_PATIENCE_MS = 5_000;
/** A store that answers but doesn't give the key asks a person for a password. */
const PERSON_PATIENCE_MS = 180_000;

/** What the client ends with when it doesn't load: on Windows it needs a runtime that may be missing. */
const NO_CLIENT = 3;

/**
 * Reads the key, after storing the one that it is given where there is none. It has a process of its own
 * because the key store's client blocks its thread, for as long as the store doesn't answer or a person
 * looks at a prompt.
 * A name that nobody uses is asked for first: a living store answers that at once, even if locked.
 * The key itself is read once, since macOS may ask about each reading.
 * On Linux only the Secret Service counts: the kernel's own store forgets everything at a restart.
 */
const READ_KEY = `
let Entry;
try {
  ({ Entry } = require(process.argv[1]));
} catch {
  process.exit(${NO_CLIENT});
}
const entryOf = (name) => new Entry("Inkwren", name, { linux: { store: "secret-service" } });
entryOf("unused").getPassword();
require("node:fs").writeSync(1, "\\n");
const entry = entryOf("storage-key");
let key = entry.getPassword();
if (key === null && process.env.INKWREN_NEW_KEY) {
  entry.setPassword(process.env.INKWREN_NEW_KEY);
  key = entry.getPassword();
}
process.stdout.write(key ?? "");
`;

type StoreAnswer = Buffer | "no key" | "no client" | "no answer";

function askStore(newKey?: Buffer): Promise<StoreAnswer> {
  const client = createRequire(import.meta.url).resolve("@napi-rs/keyring");
  const env = { ...process.env, INKWREN_NEW_KEY: newKey?.toString("base64") ?? "" };
  return new Promise((resolve) => {
    const reader = execFile(
      process.execPath,
      ["--input-type=commonjs", "-e", READ_KEY, client],
      { windowsHide: true, env },
      (error, output) => {
        clearTimeout(patience);
        process.off("exit", giveUp);
        const key = Buffer.from(output, "base64");
        if (error) resolve(error.code === NO_CLIENT ? "no client" : "no answer");
        else resolve(key.length === KEY_BYTES ? key : "no key");
      },
    );
    const giveUp = () => reader.kill("SIGKILL");
    process.once("exit", giveUp);
    let patience = setTimeout(giveUp, ANSWER_PATIENCE_MS);
    reader.stdout?.once("data", () => {
      clearTimeout(patience);
      patience = setTimeout(giveUp, PERSON_PATIENCE_MS);
    });
  });
}

/**
 * The key store comes first. Where its client doesn't load, the key lies under the system's own data
 * protection; each place knows the other's key, because the client may load one day and not the next.
 */
export async function keyOnWindows(ask: typeof askStore): Promise<Buffer | null> {
  const answer = await ask();
  const known = answer instanceof Buffer ? null : await readProtectedKey();
  if (answer === "no client") return known ?? keepProtectedKey(randomBytes(KEY_BYTES));
  if (answer === "no answer") return known;
  const key = answer === "no key" ? await ask(known ?? randomBytes(KEY_BYTES)) : answer;
  if (!(key instanceof Buffer)) return known;
  // Nobody waits for it: this run has the key, and the next one tries again.
  if (!hasProtectedKey()) keepProtectedKey(key).catch(() => {});
  return key;
}

async function readKey(): Promise<Buffer | null> {
  if (process.platform === "win32") return keyOnWindows(askStore);
  const answer = await askStore(randomBytes(KEY_BYTES));
  return answer instanceof Buffer ? answer : null;
}

export function encryptionWith(key: Buffer | null): StringEncryption {
  const usableKey = () => {
    if (!key) throw new Error("the system's key store is not available");
    return key;
  };
  return {
    available: () => key !== null,
    encrypt(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv(CIPHER, usableKey(), iv);
      const sealed = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      return Buffer.concat([iv, cipher.getAuthTag(), sealed]);
    },
    decrypt(sealed) {
      const iv = sealed.subarray(0, IV_BYTES);
      const tag = sealed.subarray(IV_BYTES, IV_BYTES + TAG_BYTES);
      const decipher = createDecipheriv(CIPHER, usableKey(), iv, { authTagLength: TAG_BYTES });
      decipher.setAuthTag(tag);
      const text = decipher.update(sealed.subarray(IV_BYTES + TAG_BYTES));
      return Buffer.concat([text, decipher.final()]).toString("utf8");
    },
  };
}

/** Texts sealed with one random key that lives in the system's key store. */
export async function openKeyring(): Promise<StringEncryption> {
  return encryptionWith(await readKey().catch(() => null));
}
