import { cutText } from "../../shared/text.ts";

/** Shorter parts of a credential may stand in any sentence. */
export const SHORTEST_PART = 6;

/** What a server says about a request may quote its credentials. */
export function withoutSecrets(text: string, secrets: readonly string[]): string {
  return secrets
    .filter((secret) => secret !== "")
    .sort((a, b) => b.length - a.length)
    .reduce((rest, secret) => rest.replaceAll(secret, "***"), text);
}

/** The beginning of such a text: a cut first would leave most of a credential in it. */
export function quoted(text: string, secrets: readonly string[], length: number): string {
  return cutText(withoutSecrets(text, secrets), length);
}
