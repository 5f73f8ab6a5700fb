import type { IncomingMessage, ServerResponse } from "node:http";
import { text } from "node:stream/consumers";
import { isRecord } from "../../shared/isRecord.ts";
import { type LocalServer, startLocalServer } from "./localServer.ts";
import { decideReply, type MockMessage } from "./mockReplies.ts";

export interface MockRequest {
  messages: MockMessage[];
  stream: boolean;
  /** Everything that was sent, the model's name and the temperature for example. */
  body: Record<string, unknown>;
}

interface CallsReply {
  calls: { name: string; args: unknown }[];
  text?: string;
  isCutOff?: boolean;
  /** The connection breaks within the last call. */
  breaks?: boolean;
}

/**
 * A text is the model's answer, which may reach the token limit or end for another reason, come with
 * function calls, or only begin: then the connection breaks, nothing more comes, or the answer ends as if
 * that were all. A status answers with that error.
 */
export type MockReply =
  | string
  | { cutOff: string; reason?: string }
  | { begun: string; goesSilent?: boolean; ends?: boolean }
  | CallsReply
  | { status: number; body?: string };

const EVENTS = { "Content-Type": "text/event-stream", "Cache-Control": "no-cache" };

export interface MockLlmOptions {
  /** Replies of the caller's own; nothing returned means the canned reply. */
  reply?: (request: MockRequest) => MockReply | undefined | Promise<MockReply | undefined>;
  /** Before the answer begins. */
  delayMs?: number;
  /** Between the pieces of a streamed answer. */
  chunkDelayMs?: number;
  /** Characters in a piece; a third of the answer without it. */
  chunkLength?: number;
}

export interface MockLlm extends Pick<LocalServer, "server" | "close"> {
  /** The base address for a model channel. */
  baseUrl: string;
}

/** Stands in for an OpenAI-compatible provider; every method and path is answered alike. */
export async function startMockLlm(options: MockLlmOptions = {}): Promise<MockLlm> {
  const { server, origin, close } = await startLocalServer((request, response) => {
    answer(request, response, options).catch((error: unknown) => {
      if (!response.headersSent) response.writeHead(500);
      response.end(String(error));
    });
  });
  return { server, baseUrl: `${origin}/v1`, close };
}

export async function answer(
  incoming: IncomingMessage,
  response: ServerResponse,
  { reply: ownReply, delayMs, chunkDelayMs, chunkLength }: MockLlmOptions,
): Promise<void> {
  const request = readRequest(JSON.parse(await text(incoming)));
  const reply = (await ownReply?.(request)) ?? decideReply(request.messages);
  if (delayMs) await pause(delayMs);
  if (typeof reply === "object" && "status" in reply) {
    response.writeHead(reply.status).end(reply.body);
    return;
  }
  if (typeof reply === "object" && "calls" in reply) {
    sendCalls(response, reply, request.stream);
    return;
  }
  const isBegun = typeof reply === "object" && "begun" in reply;
  const isCutOff = typeof reply === "object" && "cutOff" in reply;
  const end = isCutOff ? { finish_reason: reply.reason ?? "length" } : {};
  const content = typeof reply === "string" ? reply : isBegun ? reply.begun : reply.cutOff;
  if (!request.stream) {
    sendWhole(response, { message: { role: "assistant", content }, ...end });
    return;
  }
  response.writeHead(200, EVENTS);
  for (const piece of inPieces(content, chunkLength)) {
    sendEvent(response, { delta: { content: piece }, ...end });
    if (chunkDelayMs) await pause(chunkDelayMs);
  }
  if (isBegun && reply.ends) {
    response.end();
    return;
  }
  if (isBegun) {
    // Whoever reads has what was written before the connection breaks.
    if (!reply.goesSilent) setTimeout(() => response.destroy(), 200);
    return;
  }
  response.end("data: [DONE]\n\n");
}

function sendCalls(
  response: ServerResponse,
  { calls, text, isCutOff, breaks }: CallsReply,
  isStream: boolean,
): void {
  const end = { finish_reason: isCutOff ? "length" : "tool_calls" };
  const tool_calls = calls.map(({ name, args }, index) => ({
    ...{ index, id: `call_${index}`, type: "function" },
    function: { name, arguments: JSON.stringify(args) },
  }));
  if (!isStream) {
    sendWhole(response, {
      message: { role: "assistant", content: text ?? null, tool_calls },
      ...end,
    });
    return;
  }
  response.writeHead(200, EVENTS);
  sendEvent(response, { delta: { role: "assistant", content: text ?? null } });
  for (const { index, function: called, ...call } of tool_calls) {
    const [begin, ...rest] = inPieces(called.arguments);
    const head = { ...call, function: { ...called, arguments: begin } };
    sendEvent(response, { delta: { tool_calls: [{ index, ...head }] } });
    if (breaks && index === calls.length - 1) break;
    for (const piece of rest) {
      sendEvent(response, { delta: { tool_calls: [{ index, function: { arguments: piece } }] } });
    }
  }
  if (breaks) {
    setTimeout(() => response.destroy(), 200);
    return;
  }
  sendEvent(response, { delta: {}, ...end });
  response.end("data: [DONE]\n\n");
}

function sendEvent(response: ServerResponse, choice: object): void {
  response.write(`data: ${JSON.stringify({ choices: [choice] })}\n\n`);
}

function sendWhole(response: ServerResponse, choice: object): void {
  response.writeHead(200, { "Content-Type": "application/json" });
  response.end(JSON.stringify({ choices: [choice] }));
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

function readRequest(body: unknown): MockRequest {
  if (!isRecord(body)) throw new TypeError("the request body is not a record");
  const messages = body.messages ?? [];
  if (!Array.isArray(messages)) throw new TypeError("messages is not a list");
  return { messages: messages.map(readMessage), stream: Boolean(body.stream), body };
}

function readMessage(message: unknown): MockMessage {
  if (!isRecord(message)) throw new TypeError("a message is not a record");
  return { role: String(message.role), content: String(message.content ?? "") };
}

function inPieces(reply: string, size = Math.max(1, Math.ceil(reply.length / 3))): string[] {
  return Array.from({ length: Math.ceil(reply.length / size) }, (_, n) =>
    reply.slice(n * size, (n + 1) * size),
  );
}
