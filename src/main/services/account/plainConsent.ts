import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { fetchWhole, type HttpAnswer, type HttpRequest } from "../../base/http.ts";
import { getSettingsSync } from "../settings/settings.ts";
import { readAccountFile } from "./accountFile.ts";
import { PlainGatewayError } from "./gatewayErrors.ts";

/** This machine and private networks, as they are written: a name may lead anywhere. */
const PRIVATE_HOSTS =
  /^(localhost|(127|10)(\.\d+){3}|192\.168(\.\d+){2}|172\.(1[6-9]|2\d|3[01])(\.\d+){2}|\[(::1|f[cd]\w\w:.*)\])$/;

export function isPlain(base: string): boolean {
  return !/^https:/i.test(base);
}

/**
 * Whether passwords, logins and keys may go to the gateway's address. Anybody on the way reads what
 * isn't encrypted, and can see to it that it isn't: the creator agrees first.
 */
export function mayCarrySecrets(base: string, providers = getSettingsSync().providers): boolean {
  if (!isPlain(base) || readAccountFile().plainAgreed.includes(base)) return true;
  return (
    (URL.canParse(base) && PRIVATE_HOSTS.test(new URL(base).hostname)) ||
    providers.some((channel) => sendsKeyTo(base, channel))
  );
}

function sendsKeyTo(base: string, { id, apiKey, baseUrl }: ProviderConfig): boolean {
  return id === GATEWAY_CHANNEL_ID && apiKey !== "" && baseUrl === `${base}/v1`;
}

/** The address for whoever doesn't ask the creator: over https until they have agreed to less. */
export function baseForSecrets(base: string, providers?: ProviderConfig[]): string {
  return mayCarrySecrets(base, providers) ? base : base.replace(/^http:/i, "https:");
}

/** Asks the gateway something that carries a secret. */
export async function askWithSecrets(
  base: string,
  path: string,
  limitMs: number,
  request: HttpRequest,
): Promise<HttpAnswer> {
  if (!mayCarrySecrets(base)) throw new PlainGatewayError(base);
  return fetchWhole(base + path, limitMs, request);
}
