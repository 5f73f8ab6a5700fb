import { setTimeout as pause } from "node:timers/promises";
import { defaultChannel, GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import { fetchStream, textOf } from "../../base/http.ts";
import { type FailureKind, RequestFailure } from "../../base/httpFailure.ts";
import { quoted } from "../../base/withoutSecrets.ts";
import { getSettings } from "../settings/settings.ts";
import { authHeaders, channelName, chatCompletionsUrl, modelOn } from "./channels.ts";
import type { LlmReply } from "./completion.ts";
import { readAnswer } from "./readAnswer.ts";
import { adviceWithoutAnswer, Refusal } from "./refusal.ts";

/** A reply may take as long as it needs, as long as it goes on coming. */
const SILENCE_LIMIT_MS = 120_000;
const MAX_RETRIES = 3;
const FIRST_WAIT_MS = 600;
const RANDOM_WAIT_MS = 400;

/** Failures that another attempt meets again. */
const LASTING: FailureKind[] = ["address", "certificate", "noTls", "redirect", "tooLong"];

const EMPTY_REPLY = "模型返回了空内容，请重试或更换模型。";
const LIMIT_BEFORE_ANSWER =
  "模型还没有写出回答就达到了单次输出上限，请更换模型，或到「设置」调高 maxTokens。";

/** A failure that the creator can mend in the channel's settings. */
export class ChannelFailure extends Error {}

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
  /** Called with each new piece of the reply. What was passed on is never asked for again. */
  onChunk?: (piece: string) => void;
  /**
   * Called with the number of characters that have come so far. A reply that breaks off is asked for
   * again, and then the number begins anew.
   */
  onText?: (length: number) => void;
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
  const reply = await complete(target, messages, opts).catch((error) => {
    opts.signal?.throwIfAborted();
    throw forUser(error, target.provider);
  });
  if (!reply.text.trim()) throw new Error(reply.isCutOff ? LIMIT_BEFORE_ANSWER : EMPTY_REPLY);
  return reply;
}

function resolveTarget(settings: AppSettings, opts: LlmOptions): CallTarget {
  // A channel asked for by id may be switched off or a media channel.
  const requested = settings.providers.find(({ id }) => id === opts.providerId);
  const provider = requested ?? defaultChannel(settings);
  if (!provider) {
    throw new ChannelFailure(
      "尚未配置可用的模型供应商：请到「账号」页登录砚羽网关（或在「设置」添加供应商）后再试。",
    );
  }
  if (!provider.apiKey) {
    throw new ChannelFailure(
      provider.id === GATEWAY_CHANNEL_ID
        ? "砚羽网关尚未绑定密钥：请到「账号」页登录并绑定 API 密钥后再使用创作功能。"
        : `供应商「${channelName(provider)}」还没有填写 API Key，请到「设置」中完善。`,
    );
  }
  const model = modelOn(provider, settings, opts.model);
  if (!model) {
    throw new ChannelFailure(
      `供应商「${channelName(provider)}」没有可用模型，请在设置中添加模型名。`,
    );
  }
  return {
    provider,
    model,
    temperature: opts.temperature ?? settings.temperature ?? 0.7,
    maxTokens: opts.maxTokens ?? settings.maxTokens ?? 4096,
  };
}

function forUser(error: unknown, provider: ProviderConfig): unknown {
  if (error instanceof Refusal) {
    const sentence = sentenceFor(error, provider);
    return error.advice ? new ChannelFailure(sentence) : new Error(sentence);
  }
  const isForSettings = error instanceof RequestFailure && adviceWithoutAnswer(error.kind);
  return isForSettings ? new ChannelFailure(error.message) : error;
}

function sentenceFor({ status, said, advice, isPassing }: Refusal, { apiKey }: ProviderConfig) {
  if (isPassing) return `HTTP ${status}: ${quoted(said, [apiKey], 300)}`;
  const lead = status === 200 ? "模型调用失败：" : `模型调用失败（HTTP ${status}）：`;
  // Of a refused key the server's words say no more than the advice.
  const words = status === 401 ? "" : quoted(said, [apiKey], 500);
  if (!advice) return lead + (words || "无响应内容");
  return lead + advice + (words && `（${words}）`);
}

/** What some servers refuse, though they would answer without it. */
interface Wishes {
  stream: boolean;
  json: boolean;
}

async function complete(
  target: CallTarget,
  messages: readonly LlmMessage[],
  opts: LlmOptions,
): Promise<LlmReply> {
  let wishes: Wishes = { stream: true, json: opts.json ?? false };
  for (;;) {
    try {
      return await askWithRetries(target.provider, buildBody(target, messages, wishes), opts);
    } catch (error) {
      const fewer = error instanceof Refusal && error.status === 400 && withFewer(wishes, error);
      if (!fewer) throw error;
      wishes = fewer;
    }
  }
}

/** The prompt asks for JSON as well. */
function withFewer(wishes: Wishes, { said }: Refusal): Wishes | undefined {
  if (wishes.stream && /stream/i.test(said)) return { ...wishes, stream: false };
  return wishes.json ? { ...wishes, json: false } : undefined;
}

function buildBody(
  { model, temperature, maxTokens }: CallTarget,
  messages: readonly LlmMessage[],
  { stream, json }: Wishes,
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

/** Tries again after a failed connection, a rate limit or a server error. */
async function askWithRetries(
  provider: ProviderConfig,
  body: string,
  { signal, onChunk, onText }: LlmOptions,
): Promise<LlmReply> {
  for (let attempt = 1; ; attempt += 1) {
    let isPassedOn = false;
    let length = 0;
    try {
      const request = { method: "POST", headers: authHeaders(provider), body, signal };
      const answer = await fetchStream(chatCompletionsUrl(provider), SILENCE_LIMIT_MS, request);
      if (!answer.ok) throw new Refusal(answer.status, await textOf(answer));
      return await readAnswer(answer.pieces, (piece) => {
        length += piece.length;
        onText?.(length);
        isPassedOn = onChunk !== undefined;
        onChunk?.(piece);
      });
    } catch (error) {
      if (isPassedOn || !mayPass(error)) throw error;
      const isLast = attempt === MAX_RETRIES;
      const wait = FIRST_WAIT_MS * 2 ** (attempt - 1);
      // A server that is overloaded gets its rest after the last attempt too.
      if (error instanceof Refusal) await rest(wait + Math.random() * RANDOM_WAIT_MS, signal);
      else if (!isLast) await rest(wait, signal);
      if (isLast) throw error;
    }
  }
}

function mayPass(error: unknown): boolean {
  if (error instanceof Refusal) return error.isPassing;
  return error instanceof RequestFailure && !LASTING.includes(error.kind);
}

async function rest(ms: number, signal?: AbortSignal): Promise<void> {
  await pause(ms, undefined, { signal }).catch(() => signal?.throwIfAborted());
}
