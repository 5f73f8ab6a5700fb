import { messageOf } from "../../../shared/messageOf.ts";
import type { McpServerConfig } from "../../../shared/types/mcp.ts";
import { fetchWhole, type HttpAnswer, jsonIn, textIn } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { SHORTEST_PART, withoutSecrets } from "../../base/withoutSecrets.ts";
import { OLDER_TRANSPORT, speaksOlderTransport } from "./olderTransport.ts";
import { HANDSHAKE, INITIALIZED, isReply, REQUEST_TIMEOUT_MS, resultOf } from "./rpc.ts";

const SESSION_HEADER = "mcp-session-id";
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
      call(method, params).catch(async (error) => {
        if (error instanceof RefusedRequest && (await speaksOlderTransport(config, error.status))) {
          throw new Error(OLDER_TRANSPORT);
        }
        throw new Error(withoutSecrets(messageOf(error), secretsIn(config)));
      }),
  };
}

async function openSession(config: McpServerConfig): Promise<Session> {
  const session: Session = { lastRequest: 0, isAccepted: false };
  try {
    await request(config, session, "initialize", HANDSHAKE);
  } catch {
    return session;
  }
  // Within a session many answer nothing else before they have heard this.
  if (session.id) await post(config, session, INITIALIZED).catch(() => {});
  return { ...session, isAccepted: true };
}

async function request(
  config: McpServerConfig,
  session: Session,
  method: string,
  params: unknown,
): Promise<unknown> {
  if (session.id || session.lastRequest === 0) session.lastRequest += 1;
  const message = { id: session.lastRequest, method, params };
  const { ok, status, headers, body } = await post(config, session, message);
  if (!ok) throw new RefusedRequest(status);
  session.id = headers.get(SESSION_HEADER) ?? session.id;
  return headers.get("Content-Type")?.includes("text/event-stream")
    ? resultInStream(textIn(body))
    : resultInJson(body);
}

/** The connector's own headers replace those of the same name. */
function post(
  { url = "", headers = {} }: McpServerConfig,
  session: Session,
  message: object,
): Promise<HttpAnswer> {
  const own = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]);
  return fetchWhole(url, REQUEST_TIMEOUT_MS, {
    method: "POST",
    headers: {
      "content-type": "application/json",
      accept: "application/json, text/event-stream",
      ...Object.fromEntries(own),
      ...(session.id && { [SESSION_HEADER]: session.id }),
    },
    body: JSON.stringify({ jsonrpc: "2.0", ...message }),
    addressField: "服务地址",
  });
}

function resultInJson(body: Buffer): unknown {
  const message = jsonIn(body);
  return isReply(message) ? (resultOf(message) ?? null) : null;
}

/** The first reply among the stream's events; what else the server sends is passed over. */
function resultInStream(body: string): unknown {
  for (const line of body.split("\n").map((text) => text.trim())) {
    if (!line.startsWith("data:")) continue;
    const message = parseJson(line.slice("data:".length));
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
    .filter((text) => text.length >= SHORTEST_PART);
}
