import { isRecord } from "../../shared/isRecord.ts";
import { parseJson } from "./parseJson.ts";

const PROXY_FAILED = "网络代理没有接通，请检查代理设置（环境变量 HTTPS_PROXY、HTTP_PROXY）。";

const SENTENCES: [codes: RegExp, sentence: string][] = [
  [/PROXY|UND_ERR_ABORTED/, PROXY_FAILED],
  [/TIMEDOUT|TIMEOUT/, "等待服务器回复超时，请检查网络后重试。"],
  [/ENOTFOUND|EAI_AGAIN/, "找不到服务器，请检查网络和接口地址。"],
  [/ECONNREFUSED/, "服务器拒绝连接，请检查接口地址。"],
  [/ECONNRESET|EPIPE|UND_ERR_SOCKET/, "连接中断，请检查网络后重试。"],
  [/ERR_INVALID_URL/, "接口地址的格式不对，请检查。"],
  [/CERT|TLS|SSL/, "服务器的安全证书无效，连接已中止。"],
  [/ANSWER_TOO_LONG/, "服务器返回的内容太长，已停止接收。"],
];

/** A server that never stops sending would take all the memory that the creator's work needs. */
const LONGEST_ANSWER = 256 * 2 ** 20;

/** The server answered with a status outside 200 to 299. */
export class HttpStatusError extends Error {
  constructor(status: number) {
    super(`服务器返回错误（HTTP ${status}）。`);
  }
}

/** Ends a request after `ms`, the reading of its answer included, or when the caller cancels it. */
export function timeLimit(ms: number, signal?: AbortSignal): AbortSignal {
  const limit = AbortSignal.timeout(ms);
  if (!signal) return limit;
  // Without a listener of its own the limit is garbage collected and never fires.
  limit.addEventListener("abort", () => {});
  return AbortSignal.any([limit, signal]);
}

/**
 * The sentence for a request, or the reading of its answer, that failed on the way. The original
 * text stays out of it, as it may quote the API key.
 */
export function requestFailure(error: unknown): Error {
  const code = errorCode(error);
  if (!code) return new Error("请求无法完成，请检查接口地址和密钥的格式。");
  const sentence = SENTENCES.find(([codes]) => codes.test(code))?.[1];
  return new Error(sentence ?? `网络请求失败（${code}），请稍后重试。`);
}

function errorCode(error: unknown): string {
  if (error instanceof DOMException && error.name === "TimeoutError") return "TIMEOUT";
  const cause = error instanceof Error ? (error.cause ?? error) : error;
  if (!isRecord(cause) || typeof cause.code !== "string") return "";
  return cause.code === "ECONNREFUSED" && isProxy(cause) ? "PROXY" : cause.code;
}

/** Whether the connection that was refused was one to a proxy. */
function isProxy(refusal: Record<string, unknown>): boolean {
  // A name with several addresses has a refusal of each.
  const [first = refusal] = Array.isArray(refusal.errors) ? refusal.errors : [];
  return ["https_proxy", "HTTPS_PROXY", "http_proxy", "HTTP_PROXY"].some((name) =>
    process.env[name]?.replace(/\/$/, "").endsWith(`:${first.port}`),
  );
}

export interface HttpAnswer {
  status: number;
  /** Whether the status lies within 200 to 299. */
  ok: boolean;
  headers: Headers;
  body: Buffer;
}

/** Asks once and reads the whole answer within the time limit, whatever its status. */
export async function fetchWhole(
  url: string,
  limitMs: number,
  init: RequestInit = {},
  longest = LONGEST_ANSWER,
): Promise<HttpAnswer> {
  try {
    const response = await fetch(url, { ...init, signal: timeLimit(limitMs) });
    const { status, ok, headers } = response;
    const body = await readWhole(response, longest).catch((error) => {
      if (ok) throw error;
      // A refusal counts without its reasons too.
      return Buffer.alloc(0);
    });
    return { status, ok, headers, body };
  } catch (error) {
    throw requestFailure(error);
  }
}

async function readWhole({ body }: Response, longest: number): Promise<Buffer> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body ?? []) {
    length += piece.length;
    if (length > longest) throw Object.assign(new Error(), { code: "ANSWER_TOO_LONG" });
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

/** The JSON that an address answers with, read within one time limit. */
export async function getJson(
  url: string,
  limitMs: number,
  headers?: Record<string, string>,
): Promise<unknown> {
  const { status, ok, body } = await fetchWhole(url, limitMs, { headers });
  if (!ok) throw new HttpStatusError(status);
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
