/** Shorter parts of a credential may stand in any sentence. */
export const SHORTEST_PART = 6;

/** What a server says about a request may quote its credentials. */
export function withoutSecrets(text: string, secrets: readonly string[]): string {
  return secrets
    .filter((secret) => secret !== "")
    .sort((a, b) => b.length - a.length)
    .reduce((rest, secret) => rest.replaceAll(secret, "***"), text);
}
