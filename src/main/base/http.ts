import type { Dispatcher } from "undici";
import { RequestFailure, requestFailure } from "./httpFailure.ts";
import { parseJson } from "./parseJson.ts";

/** A server that never stops sending would take all the memory that the creator's work needs. */
const LONGEST_ANSWER = 256 * 2 ** 20;

const REDIRECTS = [301, 302, 303, 307, 308];
const MOST_REDIRECTS = 5;
/** After so long a silence the engine gives a request up by itself. */
const ENGINE_PATIENCE_MS = 300_000;
/** Headers that say nothing of the creator. */
const OPEN_HEADERS = /^(accept|content-type|x-client.*)$/i;

export interface HttpRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  /** Where the creator typed the address: a failure names the field. */
  addressField?: string;
  /** The caller's cancellation: the request then fails with its reason. */
  signal?: AbortSignal;
}

interface HttpHead {
  status: number;
  /** Whether the status lies within 200 to 299. */
  ok: boolean;
  headers: Headers;
}

export interface HttpAnswer extends HttpHead {
  body: Buffer;
}

export interface HttpStream extends HttpHead {
  /** To be read to its end, or left by leaving the loop. */
  pieces: AsyncIterable<Uint8Array>;
}

/** Asks once and reads the whole answer within the time limit, whatever its status. */
export async function fetchWhole(
  url: string,
  limitMs: number,
  request: HttpRequest = {},
  longest = LONGEST_ANSWER,
): Promise<HttpAnswer> {
  const limit = timeLimit(() => limitMs, request.signal);
  try {
    const way = { signal: limit.signal, dispatcher: await dispatcherFor(limitMs) };
    const response = await send(url, request, way);
    const { status, ok, headers } = response;
    const body = await joined(piecesOf(response, longest), ok);
    return { status, ok, headers, body };
  } catch (error) {
    throw failureOf(error, request);
  } finally {
    limit.end();
  }
}

/**
 * Asks once and hands the answer on as it comes. `silenceMs` tells the longest wait for its first piece,
 * and for each piece after another.
 */
export async function fetchStream(
  url: string,
  silenceMs: () => number,
  request: HttpRequest = {},
): Promise<HttpStream> {
  const limit = timeLimit(silenceMs, request.signal);

  async function* read(response: Response): AsyncGenerator<Uint8Array> {
    try {
      for await (const piece of piecesOf(response, LONGEST_ANSWER)) {
        yield piece;
        limit.beginAgain();
      }
    } catch (error) {
      throw failureOf(error, request);
    } finally {
      limit.end();
    }
  }

  try {
    const way = { signal: limit.signal, dispatcher: await dispatcherFor(silenceMs()) };
    const response = await send(url, request, way);
    const { status, ok, headers } = response;
    return { status, ok, headers, pieces: read(response) };
  } catch (error) {
    limit.end();
    throw failureOf(error, request);
  }
}

/** The whole text of a stream that is read for its end only. */
export async function textOf({ ok, pieces }: HttpStream): Promise<string> {
  return textIn(await joined(pieces, ok));
}

interface TimeLimit {
  signal: AbortSignal;
  beginAgain(): void;
  end(): void;
}

function timeLimit(msNow: () => number, cancellation?: AbortSignal): TimeLimit {
  const request = new AbortController();
  const begin = () =>
    setTimeout(() => request.abort(new DOMException("", "TimeoutError")), msNow());
  let timer = begin();
  const cancel = () => request.abort(cancellation?.reason);
  if (cancellation?.aborted) cancel();
  else cancellation?.addEventListener("abort", cancel);
  return {
    signal: request.signal,
    beginAgain() {
      clearTimeout(timer);
      timer = begin();
    },
    end() {
      clearTimeout(timer);
      cancellation?.removeEventListener("abort", cancel);
    },
  };
}

function failureOf(error: unknown, { signal, addressField }: HttpRequest): unknown {
  return signal?.aborted ? signal.reason : requestFailure(error, addressField);
}

/** What has the engine wait as long as the request's own limit; nothing where it does so anyway. */
async function dispatcherFor(limitMs: number): Promise<Dispatcher | undefined> {
  if (limitMs < ENGINE_PATIENCE_MS) return undefined;
  const { getGlobalDispatcher } = await import("undici");
  return getGlobalDispatcher().compose(
    (dispatch) => (options, handler) =>
      dispatch({ ...options, headersTimeout: 0, bodyTimeout: 0 }, handler),
  );
}

async function send(
  url: string,
  request: HttpRequest,
  way: { signal: AbortSignal; dispatcher?: Dispatcher },
  redirects = 0,
): Promise<Response> {
  const { method, headers, body } = request;
  const response = await fetch(url, { method, headers, body, redirect: "manual", ...way });
  const location = REDIRECTS.includes(response.status) && response.headers.get("Location");
  if (!location || redirects === MOST_REDIRECTS) return response;
  await response.body?.cancel();
  const next = new URL(location, url);
  if (!mayFollow(new URL(url), next, request)) {
    const { addressField } = request;
    const advice = addressField ? `请确认后把「${addressField}」改成那里的` : "请稍后重试";
    throw new RequestFailure(`服务器转到了 ${next.origin}，${advice}。`, "redirect");
  }
  const then = response.status === 303 ? { headers } : request;
  return send(next.href, then, way, redirects + 1);
}

/** What a request carries goes to its own server only, and nothing leaves a secure connection. */
function mayFollow(from: URL, to: URL, { headers = {}, body }: HttpRequest): boolean {
  if (to.protocol !== "https:" && to.protocol !== from.protocol) return false;
  const isOpen = !body && Object.keys(headers).every((name) => OPEN_HEADERS.test(name));
  return isOpen || to.host === from.host;
}

async function* piecesOf({ body }: Response, longest: number): AsyncGenerator<Uint8Array> {
  let length = 0;
  for await (const piece of body ?? []) {
    length += piece.length;
    if (length > longest) throw Object.assign(new Error(), { code: "ANSWER_TOO_LONG" });
    yield piece;
  }
}

/** A refusal counts without its reasons too. */
async function joined(pieces: AsyncIterable<Uint8Array>, ok: boolean): Promise<Buffer> {
  const read: Uint8Array[] = [];
  try {
    for await (const piece of pieces) read.push(piece);
  } catch (error) {
    if (ok) throw error;
    return Buffer.alloc(0);
  }
  return Buffer.concat(read);
}

/** The JSON that an address answers with, read within one time limit. */
export async function getJson(
  url: string,
  limitMs: number,
  request?: HttpRequest,
): Promise<unknown> {
  const { status, ok, body } = await fetchWhole(url, limitMs, request);
  if (!ok) throw new Error(`服务器返回错误（HTTP ${status}）。`);
  return jsonIn(body);
}

export function jsonIn(body: Uint8Array): unknown {
  const value = parseJson(textIn(body));
  if (value === undefined) throw new Error("服务器返回的内容无法识别。");
  return value;
}

export function textIn(body: Uint8Array): string {
  return new TextDecoder().decode(body);
}

/** A server that stands in the way, or another than the one that was meant, often answers with one. */
export function isWebPage(text: string): boolean {
  return /^\s*<(?:!doctype|html|head|body)\b/i.test(text);
}
