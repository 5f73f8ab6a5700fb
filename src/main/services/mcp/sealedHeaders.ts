import { isRecord } from "../../../shared/isRecord.ts";
import type { McpServerConfig } from "../../../shared/types/mcp.ts";
import { asRecord } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { open, seal } from "../../base/secrets.ts";

/** By header name: each value as it was last opened or sealed. One that didn't open is empty. */
export type SealedHeaders = Record<string, { value: string; sealed: string }>;

/** A connector of the file with its header values in plain text, as far as they can be opened. */
export function openHeaders(record: Record<string, unknown>): {
  config: McpServerConfig;
  sealed: SealedHeaders;
} {
  const { headersEnc, headers, ...rest } = record;
  const config = rest as unknown as McpServerConfig;
  const sealed: SealedHeaders = {};
  if (!isRecord(headers)) return { config, sealed };
  const encrypted = asRecord(headersEnc);
  config.headers = {};
  for (const [name, plain] of Object.entries(headers)) {
    const stored = asText(encrypted[name]);
    // Files of earlier versions, or somebody's own hand, hold values in the clear.
    const value = asText(plain) || (stored && (open(stored) ?? ""));
    config.headers[name] = value;
    if (stored && !plain) sealed[name] = { value, sealed: stored };
  }
  return { config, sealed };
}

/** The connector as the file may hold it. What the system can't seal lasts in memory only. */
export function sealHeaders(
  config: McpServerConfig,
  known: SealedHeaders,
): { record: Record<string, unknown>; sealed: SealedHeaders } {
  const { headers } = config;
  if (!headers) return { record: { ...config }, sealed: {} };
  const sealed = Object.fromEntries(
    Object.entries(headers).flatMap(([name, value]) => {
      const last = known[name];
      if (last?.value === value) return [[name, last]];
      const fresh = value && seal(value);
      return fresh ? [[name, { value, sealed: fresh }]] : [];
    }),
  );
  const headersEnc = Object.fromEntries(
    Object.entries(sealed).map(([name, header]) => [name, header.sealed]),
  );
  const names = Object.fromEntries(Object.keys(headers).map((name) => [name, ""]));
  const hasSecrets = Object.keys(headersEnc).length > 0;
  return { record: { ...config, headers: names, ...(hasSecrets && { headersEnc }) }, sealed };
}
