import { platform } from "./currentPlatform.ts";

export function available(): boolean {
  try {
    return platform().encryption.available();
  } catch {
    // A key store that fails to answer can't keep secrets.
    return false;
  }
}

/** The sealed text in Base64, or null where the system can't seal: the secret then stays in memory. */
export function seal(text: string): string | null {
  if (!available()) return null;
  try {
    return platform().encryption.encrypt(text).toString("base64");
  } catch {
    return null;
  }
}

/** Null when the text was sealed elsewhere or the key store is locked. */
export function open(sealed: string): string | null {
  if (!available()) return null;
  try {
    return platform().encryption.decrypt(Buffer.from(sealed, "base64"));
  } catch {
    return null;
  }
}
