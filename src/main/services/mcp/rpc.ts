import { isRecord } from "../../../shared/isRecord.ts";
import { asText } from "../../base/asText.ts";

export const REQUEST_TIMEOUT_MS = 20_000;

/** The version is that of this client, not of the application. */
export const HANDSHAKE = {
  protocolVersion: "2024-11-05",
  capabilities: {},
  clientInfo: { name: "inkwren", version: "2.0.0" },
};

/** Follows an accepted handshake. */
export const INITIALIZED = { method: "notifications/initialized" };

/** A message that names a method is the server's own request, whatever else it holds. */
export function isReply(message: unknown): message is Record<string, unknown> {
  return isRecord(message) && !("method" in message);
}

/** The result of a reply, which may be missing; an error reply fails with its message. */
export function resultOf({ error, result }: Record<string, unknown>): unknown {
  if (error == null) return result;
  throw new Error((isRecord(error) && asText(error.message)) || "MCP 调用失败");
}
