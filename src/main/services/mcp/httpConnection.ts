import { messageOf } from "../../../shared/messageOf.ts";
import type { McpServerConfig } from "../../../shared/types/mcp.ts";
import { requestFailure, timeLimit } from "../../base/http.ts";
import { withoutSecrets } from "../../base/withoutSecrets.ts";
import { HANDSHAKE, isReply, REQUEST_TIMEOUT_MS, resultOf } from "./rpc.ts";

const SESSION_HEADER = "Mcp-Session-Id";
const SHORTEST_SECRET = 6;
/** How a server refuses who has no session with it, or one from before its last start. */
const NO_SESSION = [400, 404];

export interface HttpConnection {
  /** Waits for the handshake, which is made once for each connection. */
  call(method: string, params: unknown): Promise<unknown>;
}

interface Session {
  /** Servers that remember nothing give none. */
  id?: string;
  /** Within a session no number may come twice. */
  lastRequest: number;
  /** A server that refuses the handshake may answer all the same. */
  isAccepted: boolean;
}

class RefusedRequest extends Error {
  constructor(readonly status: number) {
    super(`MCP HTTP ${status}`);
  }
}

export function connectHttp(config: McpServerConfig): HttpConnection {
  let session: Promise<Session> | undefined;

  async function call(method: string, params: unknown): Promise<unknown> {
    if (!config.url) throw new Error("http 连接需要填写 URL");
    session ??= openSession(config);
    const opened = session;
    const used = await opened;
    try {
      return await request(config, used, method, params);
    } catch (error) {
      const isRefused = error instanceof RefusedRequest && NO_SESSION.includes(error.status);
      if (!isRefused || (used.isAccepted && !used.id)) throw error;
      // The server was started again, or only now.
      if (session === opened) session = openSession(config);
      return request(config, await session, method, params);
    }
  }

  return {
    call: (method, params) =>
      call(method, params).catch((error) => {
        throw new Error(withoutSecrets(messageOf(error), secretsIn(config)));
      }),
  };
}

async function openSession(config: McpServerConfig): Promise<Session> {
  const session: Session = { lastRequest: 0, isAccepted: false };
  try {
    await request(config, session, "initialize", HANDSHAKE);
    return { ...session, isAccepted: true };
  } catch {
    return session;
  }
}

async function request(
  { url = "", headers = {} }: McpServerConfig,
  session: Session,
  method: string,
  params: unknown,
): Promise<unknown> {
  if (session.id || session.lastRequest === 0) session.lastRequest += 1;
  const id = session.lastRequest;
  let response: Response;
  let body: string;
  try {
    response = await fetch(url, {
      method: "POST",
      headers: requestHeaders(headers, session.id),
      body: JSON.stringify({ jsonrpc: "2.0", id, method, params }),
      signal: timeLimit(REQUEST_TIMEOUT_MS),
    });
    body = await response.text();
  } catch (error) {
    throw requestFailure(error);
  }
  if (!response.ok) throw new RefusedRequest(response.status);
  session.id = response.headers.get(SESSION_HEADER) ?? session.id;
  const isStream = response.headers.get("Content-Type")?.includes("text/event-stream");
  return isStream ? resultInStream(body) : resultInText(body);
}

/** The connector's own headers replace those of the same name. */
function requestHeaders(own: Record<string, string>, sessionId: string | undefined): Headers {
  const headers = new Headers({
    "Content-Type": "application/json",
    Accept: "application/json, text/event-stream",
  });
  for (const [name, value] of Object.entries(own)) headers.set(name, value);
  if (sessionId) headers.set(SESSION_HEADER, sessionId);
  return headers;
}

function resultInText(body: string): unknown {
  let message: unknown;
  try {
    message = JSON.parse(body);
  } catch {
    throw new Error("服务器返回的内容无法识别。");
  }
  return isReply(message) ? (resultOf(message) ?? null) : null;
}

/** The first reply among the stream's events; what else the server sends is passed over. */
function resultInStream(body: string): unknown {
  for (const line of body.split("\n").map((text) => text.trim())) {
    if (!line.startsWith("data:")) continue;
    let message: unknown;
    try {
      message = JSON.parse(line.slice("data:".length));
    } catch {
      continue;
    }
    if (isReply(message) && (message.error != null || "result" in message)) {
      return resultOf(message) ?? null;
    }
  }
  return null;
}

/** Errors may quote what was sent. */
function secretsIn({ headers = {} }: McpServerConfig): string[] {
  return Object.values(headers)
    .flatMap((value) => [value, ...value.split(/\s+/)])
    .filter((text) => text.length >= SHORTEST_SECRET);
}
