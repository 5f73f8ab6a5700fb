import { platform } from "./currentPlatform.ts";
import { notify, settle } from "./notices.ts";
import type { StringEncryption } from "./platform.ts";
import { runState } from "./runState.ts";

const NOTICE_AFTER_MS = 3000;
const WAITING =
  "系统的密钥库还没有打开，设置、账号和模型都要等它；作品可以照常写。如果系统正在询问密码，请先回答它。";

const state = runState(() => ({
  encryption: null as StringEncryption | null,
  opening: null as Promise<void> | null,
}));

/** To be awaited before anything is sealed or opened, or the settings are read. */
export function secretsOpened(signal?: AbortSignal): Promise<void> {
  const memory = state();
  memory.opening ??= openSecrets();
  const { opening } = memory;
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted();
    signal?.addEventListener("abort", () => reject(signal.reason));
    opening.then(resolve, reject);
  });
}

async function openSecrets(): Promise<void> {
  const memory = state();
  const patience = setTimeout(() => notify(WAITING, WAITING), NOTICE_AFTER_MS);
  memory.encryption = await platform().encryption;
  clearTimeout(patience);
  settle(WAITING);
}

/** A key that is asked for too early would be taken for a missing one, and perhaps written over. */
function encryption(): StringEncryption {
  const { encryption } = state();
  if (!encryption) throw new Error("the key store has not answered yet");
  return encryption;
}

/** Whether keys and logins outlive this run. */
export async function keepsSecrets(): Promise<boolean> {
  return (await platform().encryption).available();
}

/** The sealed text in Base64, or null where the system can't seal: the secret then stays in memory. */
export function seal(text: string): string | null {
  return encryption().available() ? encryption().encrypt(text).toString("base64") : null;
}

/** Null when the text was sealed elsewhere or the key store is locked. */
export function open(sealed: string): string | null {
  if (!encryption().available()) return null;
  try {
    return encryption().decrypt(Buffer.from(sealed, "base64"));
  } catch {
    return null;
  }
}
