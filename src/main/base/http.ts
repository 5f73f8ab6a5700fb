import { isRecord } from "../../shared/isRecord.ts";

const PROXY_FAILED = "网络代理没有接通，请检查代理设置（环境变量 HTTPS_PROXY、HTTP_PROXY）。";

const SENTENCES: [codes: RegExp, sentence: string][] = [
  [/PROXY|UND_ERR_ABORTED/, PROXY_FAILED],
  [/TIMEDOUT|TIMEOUT/, "等待服务器回复超时，请检查网络后重试。"],
  [/ENOTFOUND|EAI_AGAIN/, "找不到服务器，请检查网络和接口地址。"],
  [/ECONNREFUSED/, "服务器拒绝连接，请检查接口地址。"],
  [/ECONNRESET|EPIPE|UND_ERR_SOCKET/, "连接中断，请检查网络后重试。"],
  [/ERR_INVALID_URL/, "接口地址的格式不对，请检查。"],
  [/CERT|TLS|SSL/, "服务器的安全证书无效，连接已中止。"],
];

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

/** The JSON that an address answers with, read within one time limit. */
export async function getJson(
  url: string,
  limitMs: number,
  headers?: Record<string, string>,
): Promise<unknown> {
  const text = await getText(url, limitMs, headers);
  try {
    return JSON.parse(text);
  } catch {
    throw new Error("服务器返回的内容无法识别。");
  }
}

async function getText(
  url: string,
  limitMs: number,
  headers?: Record<string, string>,
): Promise<string> {
  let response: Response;
  try {
    response = await fetch(url, { headers, signal: timeLimit(limitMs) });
    if (response.ok) return await response.text();
  } catch (error) {
    throw requestFailure(error);
  }
  await response.body?.cancel();
  throw new HttpStatusError(response.status);
}
