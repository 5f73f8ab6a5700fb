import { messageOf } from "../../../shared/messageOf.ts";
import type { CanvasToolCall } from "../../../shared/types/canvas.ts";
import { modelToAsk } from "../../services/models/channels.ts";
import { type LlmMessage, llmComplete, ReplyEnded } from "../../services/models/llm.ts";
import { askWhole, NoAnswer } from "../../services/models/wholeAnswer.ts";
import { getSettings } from "../../services/settings/settings.ts";
import { isCanvasOpName } from "./sanitizeOps.ts";
import { extractToolCalls } from "./toolCalls.ts";
import { CANVAS_TOOL_DEFS } from "./tools.ts";

const TEMPERATURE = 0.3;

/** How a turn asks, whatever it asks for. */
export interface Asking {
  /** Without one the settings' counts. */
  model?: string;
  /** The creator gives the turn up. */
  signal?: AbortSignal;
}

export interface ReplyEnd {
  /** The model reached its limit, or refused to write the rest. */
  isCutOff?: boolean;
  isServersLimit?: boolean;
  refusal?: string;
}

export interface ToolAttempt extends ReplyEnd {
  reply: string;
  /** One for each call that names an operation, as the model wrote it. */
  ops: Record<string, unknown>[];
  toolCalls: CanvasToolCall[];
}

export interface JsonReply extends ReplyEnd {
  text: string;
}

export async function askForJson(messages: LlmMessage[], asking: Asking): Promise<JsonReply> {
  try {
    const options = { temperature: TEMPERATURE, json: true, ...asking };
    const { text, isCutOff, isDropped, isServersLimit } = await llmComplete(messages, options);
    return { text, isCutOff: isCutOff && !isDropped, isServersLimit };
  } catch (error) {
    if (!(error instanceof ReplyEnded && error.begun.trim())) throw error;
    return { text: error.begun, isCutOff: true, refusal: error.message };
  }
}

/**
 * Null without a call. Whatever the request ends in, the one for JSON that follows can tell what is wrong;
 * but it would wait in vain as well for a model that hasn't answered.
 */
export async function askForCalls(
  messages: LlmMessage[],
  { model, signal }: Asking,
): Promise<ToolAttempt | null> {
  const settings = await getSettings();
  const wishes = {
    ...modelToAsk(settings, { model }),
    messages,
    temperature: TEMPERATURE,
    maxTokens: settings.maxTokens,
    more: { tools: CANVAS_TOOL_DEFS, tool_choice: "auto" },
  };
  const answer = await askWhole(wishes, signal).catch((error) => {
    if (error instanceof NoAnswer || signal?.aborted) throw error;
    console.warn(`[canvas] tools 请求失败，回退 JSON 指令：${messageOf(error)}`);
  });
  const { reply, calls, isCutOff } = extractToolCalls(answer?.payload);
  if (calls.length === 0) return null;
  const ops = calls.flatMap(({ name, args }) =>
    isCanvasOpName(name) ? [{ ...args, op: name }] : [],
  );
  return { reply, ops, toolCalls: calls, isCutOff, isServersLimit: answer?.isLimited };
}
