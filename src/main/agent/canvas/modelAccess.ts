import { defaultChannel } from "../../../shared/channels.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type { CanvasToolCall } from "../../../shared/types/canvas.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import {
  authHeaders,
  channelName,
  chatCompletionsUrl,
  modelOn,
} from "../../services/models/channels.ts";
import { type LlmMessage, llmComplete } from "../../services/models/llm.ts";
import { getSettings } from "../../services/settings/settings.ts";
import { isCanvasOpName } from "./sanitizeOps.ts";
import { extractToolCalls } from "./toolCalls.ts";
import { CANVAS_TOOL_DEFS } from "./tools.ts";

const TEMPERATURE = 0.3;
const MAX_REPLY_TOKENS = 2048;
const TOOLS_TIMEOUT_MS = 90_000;

export interface ToolAttempt {
  reply: string;
  /** One for each call that names an operation, as the model wrote it. */
  ops: Record<string, unknown>[];
  toolCalls: CanvasToolCall[];
}

/** How a turn asks the model. */
export interface ModelAccess {
  /** The reply, asked for as JSON. */
  complete(messages: LlmMessage[], model?: string): Promise<string>;
  /** Null when the provider gives no tool calls. */
  completeWithTools?(messages: LlmMessage[], model?: string): Promise<ToolAttempt | null>;
}

export const modelAccess: ModelAccess = {
  complete: (messages, model) =>
    llmComplete(messages, {
      temperature: TEMPERATURE,
      maxTokens: MAX_REPLY_TOKENS,
      json: true,
      ...(model && { model }),
    }),

  async completeWithTools(messages, wantedModel) {
    const { provider, model } = resolveProvider(await getSettings(), wantedModel);
    const payload = await postWithTools(provider, {
      model,
      messages,
      temperature: TEMPERATURE,
      max_tokens: MAX_REPLY_TOKENS,
      tools: CANVAS_TOOL_DEFS,
      tool_choice: "auto",
    });
    const { reply, calls } = extractToolCalls(payload);
    if (calls.length === 0) return null;
    const ops = calls.flatMap(({ name, args }) =>
      isCanvasOpName(name) ? [{ ...args, op: name }] : [],
    );
    return { reply, ops, toolCalls: calls };
  },
};

/** The channel and the model that get the tools. */
export function resolveProvider(
  settings: AppSettings,
  wantedModel?: string,
): { provider: ProviderConfig; model: string } {
  const provider = defaultChannel(settings);
  if (!provider) {
    throw new Error(
      "尚未配置可用的模型供应商：请到「账号」页登录砚羽网关（或在「设置」添加供应商）后再使用画布助手。",
    );
  }
  const model = modelOn(provider, settings, wantedModel);
  if (!model) {
    throw new Error(`供应商「${channelName(provider)}」没有可用模型，请在设置中添加模型名。`);
  }
  return { provider, model };
}

/** One attempt. Whatever it ends in, the JSON request that follows can tell what is wrong. */
async function postWithTools(provider: ProviderConfig, body: object): Promise<unknown> {
  try {
    const answer = await fetchWhole(chatCompletionsUrl(provider), TOOLS_TIMEOUT_MS, {
      method: "POST",
      headers: authHeaders(provider),
      body: JSON.stringify(body),
    });
    if (answer.ok) return parseJson(textIn(answer.body));
    console.warn(`[canvas] 网关不支持 tools（HTTP ${answer.status}），回退 JSON 指令`);
  } catch (error) {
    console.warn(`[canvas] tools 请求失败，回退 JSON 指令：${messageOf(error)}`);
  }
  return undefined;
}
