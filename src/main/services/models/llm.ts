import { setTimeout as pause } from "node:timers/promises";
import { defaultChannel, GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import { cutText } from "../../../shared/text.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import { isWebPage, requestFailure, timeLimit } from "../../base/http.ts";
import { withoutSecrets } from "../../base/withoutSecrets.ts";
import { getSettings } from "../settings/settings.ts";
import { authHeaders, channelName, chatCompletionsUrl, modelOn } from "./channels.ts";
import {
  ANSWERED_BY_A_PAGE,
  eventData,
  type LlmReply,
  readPiece,
  readReply,
} from "./completion.ts";
import { answerReader, withoutThoughts } from "./thoughts.ts";

/** For one attempt, the reading of its answer included. */
const REQUEST_TIMEOUT_MS = 120_000;
const MAX_RETRIES = 3;
const FIRST_WAIT_MS = 600;
const RANDOM_WAIT_MS = 400;

const OUT_OF_ORDER = "模型服务暂时没有应答，请稍后重试。";
const EMPTY_REPLY = "模型返回了空内容，请重试或更换模型。";
const LIMIT_BEFORE_ANSWER =
  "模型还没有写出回答就达到了单次输出上限，请更换模型，或到「设置」调高 maxTokens。";

export interface LlmMessage {
  role: "system" | "user" | "assistant";
  content: string;
}

export interface LlmOptions {
  providerId?: string;
  model?: string;
  temperature?: number;
  maxTokens?: number;
  /** Asks for a reply that is one JSON object. */
  json?: boolean;
  signal?: AbortSignal;
  /** Streams the reply: called with each new piece. */
  onChunk?: (piece: string) => void;
}

interface CallTarget {
  provider: ProviderConfig;
  model: string;
  temperature: number;
  maxTokens: number;
}

/** The text of the model's reply, never empty. Failures carry a sentence for the user. */
export async function llmComplete(
  messages: readonly LlmMessage[],
  opts: LlmOptions = {},
): Promise<string> {
  return (await llmReply(messages, opts)).text;
}

/** Like `llmComplete`, for callers that tell their user when the answer isn't complete. */
export async function llmReply(
  messages: readonly LlmMessage[],
  opts: LlmOptions = {},
): Promise<LlmReply> {
  const target = resolveTarget(await getSettings(), opts);
  try {
    const reply = await (opts.onChunk
      ? completeStreaming(target, messages, opts, opts.onChunk)
      : completePlain(target, messages, opts));
    if (!reply.text.trim()) throw new Error(reply.isCutOff ? LIMIT_BEFORE_ANSWER : EMPTY_REPLY);
    return reply;
  } catch (error) {
    throw withoutKey(error, target.provider);
  }
}

/** Servers quote the keys that they refuse. */
function withoutKey(error: unknown, { apiKey }: ProviderConfig): unknown {
  if (!(error instanceof Error) || !error.message.includes(apiKey)) return error;
  return new Error(withoutSecrets(error.message, [apiKey]));
}

function resolveTarget(settings: AppSettings, opts: LlmOptions): CallTarget {
  // A channel asked for by id may be switched off or a media channel.
  const requested = settings.providers.find(({ id }) => id === opts.providerId);
  const provider = requested ?? defaultChannel(settings);
  if (!provider) {
    throw new Error(
      "尚未配置可用的模型供应商：请到「账号」页登录砚羽网关（或在「设置」添加供应商）后再试。",
    );
  }
  if (!provider.apiKey) {
    throw new Error(
      provider.id === GATEWAY_CHANNEL_ID
        ? "砚羽网关尚未绑定密钥：请到「账号」页登录并绑定 API 密钥后再使用创作功能。"
        : `供应商「${channelName(provider)}」还没有填写 API Key，请到「设置」中完善。`,
    );
  }
  const model = modelOn(provider, settings, opts.model);
  if (!model) {
    throw new Error(`供应商「${channelName(provider)}」没有可用模型，请在设置中添加模型名。`);
  }
  return {
    provider,
    model,
    temperature: opts.temperature ?? settings.temperature ?? 0.7,
    maxTokens: opts.maxTokens ?? settings.maxTokens ?? 4096,
  };
}

function buildBody(
  { model, temperature, maxTokens }: CallTarget,
  messages: readonly LlmMessage[],
  { json, stream }: { json?: boolean; stream?: boolean },
): string {
  return JSON.stringify({
    model,
    messages,
    temperature,
    max_tokens: maxTokens,
    ...(stream && { stream }),
    ...(json && { response_format: { type: "json_object" } }),
  });
}

async function completePlain(
  target: CallTarget,
  messages: readonly LlmMessage[],
  { json, signal }: LlmOptions,
): Promise<LlmReply> {
  let response = await postWithRetry(target, buildBody(target, messages, { json }), signal);
  if (response.status === 400 && json) {
    // Some providers refuse the JSON mode itself; the prompt asks for JSON as well.
    await response.body?.cancel();
    response = await postWithRetry(target, buildBody(target, messages, {}), signal);
  }
  if (!response.ok) throw await refusal(response, signal);
  return readReply(await readText(response, signal));
}

async function completeStreaming(
  target: CallTarget,
  messages: readonly LlmMessage[],
  { json, signal }: LlmOptions,
  onChunk: (piece: string) => void,
): Promise<LlmReply> {
  const body = buildBody(target, messages, { json, stream: true });
  const response = await postWithRetry(target, body, signal);
  if (!response.ok) throw await refusal(response, signal);

  const answer = answerReader();
  const reply: LlmReply = { text: "", isCutOff: false };
  function passOn(piece: string): void {
    if (!piece) return;
    reply.text += piece;
    onChunk(piece);
  }

  let isStream = false;
  let hasEnd = false;
  let unstreamed = "";
  for await (const line of readLines(response, signal)) {
    const data = eventData(line);
    if (data === undefined) {
      if (!isStream) unstreamed += `${line}\n`;
      continue;
    }
    isStream = true;
    const { text, isCutOff, isEnd } = readPiece(data);
    reply.isCutOff ||= isCutOff;
    hasEnd ||= isEnd;
    passOn(answer.take(text));
  }
  if (isStream) {
    passOn(answer.end());
    reply.text = withoutThoughts(reply.text);
    // A relay that lost the model closes the stream as if all were said.
    reply.isCutOff ||= !hasEnd && reply.text.trim() !== "";
  } else {
    // Some servers can't stream and answer whole.
    const { text, isCutOff } = readReply(unstreamed);
    reply.isCutOff = isCutOff;
    passOn(text);
  }
  return reply;
}

async function refusal(response: Response, signal?: AbortSignal): Promise<Error> {
  const body = await readText(response, signal);
  const detail = isWebPage(body) ? ANSWERED_BY_A_PAGE : cutText(body, 500) || "无响应内容";
  return new Error(`模型调用失败（HTTP ${response.status}）：${detail}`);
}

/** Tries again after a failed connection, a rate limit or a server error. */
async function postWithRetry(
  { provider }: CallTarget,
  body: string,
  signal?: AbortSignal,
): Promise<Response> {
  let failure: unknown;
  for (let attempt = 0; attempt < MAX_RETRIES; attempt += 1) {
    const wait = FIRST_WAIT_MS * 2 ** attempt;
    try {
      const response = await fetch(chatCompletionsUrl(provider), {
        method: "POST",
        headers: authHeaders(provider),
        body,
        signal: timeLimit(REQUEST_TIMEOUT_MS, signal),
      });
      if (response.status !== 429 && response.status < 500) return response;
      const refused = await response.text();
      const detail = isWebPage(refused) ? OUT_OF_ORDER : cutText(refused, 300);
      failure = new Error(`HTTP ${response.status}: ${detail}`);
      await pause(wait + Math.random() * RANDOM_WAIT_MS);
    } catch (error) {
      failure = failureOrCancellation(error, signal);
      if (signal?.aborted) break;
      if (attempt < MAX_RETRIES - 1) await pause(wait);
    }
  }
  throw failure;
}

function failureOrCancellation(error: unknown, signal?: AbortSignal): unknown {
  return signal?.aborted ? signal.reason : requestFailure(error);
}

async function readText(response: Response, signal?: AbortSignal): Promise<string> {
  try {
    return await response.text();
  } catch (error) {
    throw failureOrCancellation(error, signal);
  }
}

/** Each line as soon as it is complete; an event without its line end is dropped. */
async function* readLines(response: Response, signal?: AbortSignal): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = "";
  try {
    for await (const bytes of response.body ?? []) {
      const lines = (rest + decoder.decode(bytes, { stream: true })).split("\n");
      rest = lines.pop() ?? "";
      yield* lines;
    }
    if (eventData(rest) === undefined) yield rest;
  } catch (error) {
    throw failureOrCancellation(error, signal);
  }
}
