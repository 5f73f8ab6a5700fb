import { sha256 } from "@noble/hashes/sha2.js";

/** Tells a text from every other one. Projects on the disk hold it: it stays the same for good. */
export function fingerprint(text: string): string {
  const digest = sha256(new TextEncoder().encode(text));
  return btoa(String.fromCharCode(...digest))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replace("=", "");
}
