import { defaultChannel } from "../../../shared/channels.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type { CanvasToolCall } from "../../../shared/types/canvas.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import { channelName, modelOn } from "../../services/models/channels.ts";
import { type LlmMessage, llmReply, ReplyEnded } from "../../services/models/llm.ts";
import type { Wishes } from "../../services/models/terms.ts";
import { askWhole, NoAnswer } from "../../services/models/wholeAnswer.ts";
import { getSettings } from "../../services/settings/settings.ts";
import { isCanvasOpName } from "./sanitizeOps.ts";
import { extractToolCalls } from "./toolCalls.ts";
import { CANVAS_TOOL_DEFS } from "./tools.ts";

const TEMPERATURE = 0.3;

export interface ToolAttempt {
  reply: string;
  /** One for each call that names an operation, as the model wrote it. */
  ops: Record<string, unknown>[];
  toolCalls: CanvasToolCall[];
  /** The model reached its limit: the last calls are missing. */
  isCutOff?: boolean;
}

export interface JsonReply {
  text: string;
  /** The model reached its limit, or refused to write the rest. */
  isCutOff: boolean;
  refusal?: string;
}

/** How a turn asks the model. */
export interface ModelAccess {
  /** The reply, asked for as JSON. */
  complete(messages: LlmMessage[], model?: string): Promise<JsonReply>;
  /** Null when the provider gives no tool calls. */
  completeWithTools?(messages: LlmMessage[], model?: string): Promise<ToolAttempt | null>;
}

export const modelAccess: ModelAccess = {
  async complete(messages, model) {
    try {
      const options = { temperature: TEMPERATURE, json: true, ...(model && { model }) };
      const { text, isCutOff, isDropped } = await llmReply(messages, options);
      return { text, isCutOff: isCutOff && !isDropped };
    } catch (error) {
      if (!(error instanceof ReplyEnded && error.begun.trim())) throw error;
      return { text: error.begun, isCutOff: true, refusal: error.message };
    }
  },

  async completeWithTools(messages, wantedModel) {
    const settings = await getSettings();
    const { provider, model } = resolveProvider(settings, wantedModel);
    const payload = await postWithTools({
      ...{ provider, model, messages },
      temperature: TEMPERATURE,
      maxTokens: settings.maxTokens,
      more: { tools: CANVAS_TOOL_DEFS, tool_choice: "auto" },
    });
    const { reply, calls, isCutOff } = extractToolCalls(payload);
    if (calls.length === 0) return null;
    const ops = calls.flatMap(({ name, args }) =>
      isCanvasOpName(name) ? [{ ...args, op: name }] : [],
    );
    return { reply, ops, toolCalls: calls, isCutOff };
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
      "尚未配置可用的模型供应商：请到「账号」页登录砚羽网关（或在「设置 → AI 对话」添加供应商）后再使用画布助手。",
    );
  }
  const model = modelOn(provider, settings, wantedModel);
  if (!model) {
    throw new Error(`供应商「${channelName(provider)}」没有可用模型，请到「设置 → AI 对话」添加模型名。`);
  }
  return { provider, model };
}

/**
 * One attempt. Whatever it ends in, the JSON request that follows can tell what is wrong; but it would
 * wait in vain as well for a model that hasn't answered.
 */
async function postWithTools(wishes: Wishes): Promise<unknown> {
  try {
    return await askWhole(wishes);
  } catch (error) {
    if (error instanceof NoAnswer) throw error;
    console.warn(`[canvas] tools 请求失败，回退 JSON 指令：${messageOf(error)}`);
  }
  return undefined;
}
