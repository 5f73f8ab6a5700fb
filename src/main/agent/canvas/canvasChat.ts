import { CANVAS_TEXT_LIMIT } from "../../../shared/canvas/limits.ts";
import { operationsDone } from "../../../shared/canvas/operationsDone.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type {
  CanvasChatRequest,
  CanvasChatResult,
  CanvasChatTurn,
} from "../../../shared/types/canvas.ts";
import type { LlmMessage } from "../../services/models/llm.ts";
import { getProjectSync } from "../../services/projects/projects.ts";
import { parseCanvasPayload } from "./jsonAnswer.ts";
import { type ModelAccess, modelAccess } from "./modelAccess.ts";
import { buildCanvasSystemPrompt } from "./prompt.ts";
import { clampText, sanitizeCanvasOps } from "./sanitizeOps.ts";
import { summarizeCanvas, summarizeProject } from "./summaries.ts";

const HISTORY_LIMIT = 8;

/** How the reply begins that tells of a failure. */
export const CALL_FAILED = "画布助手调用失败：";

const ONLY_JSON =
  '请严格只输出一个合法 JSON 对象：{"reply": "...", "ops": [...]}，不要任何解释或代码块标记。';

/**
 * Turns a sentence into operations on the canvas, which the page applies. The model gets the canvas
 * tools first, and is asked for JSON when it doesn't use them. Its failures are replies too.
 */
export async function runCanvasChat(
  request: CanvasChatRequest,
  model: ModelAccess = modelAccess,
): Promise<CanvasChatResult> {
  const message = request.message.trim();
  if (!message) {
    return words("请告诉我你想在画布上做什么，例如「新建 6 个分镜节点，按场分组」。");
  }
  if (message.length > CANVAS_TEXT_LIMIT) {
    return words("指令太长（超过 2000 字），请精简后再发。");
  }
  const summaries = {
    canvasSummary: summarizeCanvas(request.canvas, message),
    projectSummary: summarizeProject(getProjectSync(request.projectId)),
  };
  const conversation: LlmMessage[] = [
    ...normalizeHistory(request.history),
    { role: "user", content: message },
  ];
  const promptFor = (toolsMode: boolean): LlmMessage[] => [
    { role: "system", content: buildCanvasSystemPrompt({ ...summaries, toolsMode }) },
    ...conversation,
  ];
  const chosenModel = request.model?.trim() || undefined;

  const changes = await askForTools(model, promptFor(true), chosenModel);
  if (changes) return changes;
  try {
    const messages = promptFor(false);
    const corrected: LlmMessage[] = [...messages, { role: "user", content: ONLY_JSON }];
    const answer =
      readJsonAnswer(await model.complete(messages, chosenModel)) ??
      readJsonAnswer(await model.complete(corrected, chosenModel));
    return (
      answer ??
      words("模型这次没有返回可执行的画布指令。可以换个说法，例如「在画布中央新建 3 个分镜节点」。")
    );
  } catch (error) {
    const reason = messageOf(error);
    console.error(`[canvas] ${CALL_FAILED}${reason}`);
    return words(`${CALL_FAILED}${reason}`);
  }
}

function words(reply: string): CanvasChatResult {
  return { reply, ops: [] };
}

function replyOrCount(reply: string, { length }: readonly unknown[]): string {
  return reply.trim() || (length > 0 ? operationsDone(length) : "");
}

/** Null without an operation that counts: words alone are no answer here. */
async function askForTools(
  access: ModelAccess,
  messages: LlmMessage[],
  model: string | undefined,
): Promise<CanvasChatResult | null> {
  try {
    const attempt = await access.completeWithTools?.(messages, model);
    const ops = sanitizeCanvasOps(attempt?.ops);
    if (!attempt || ops.length === 0) return null;
    return { reply: replyOrCount(attempt.reply, ops), ops, toolCalls: attempt.toolCalls };
  } catch (error) {
    console.warn(`[canvas] function calling 失败，回退 JSON：${messageOf(error)}`);
    return null;
  }
}

/** Null for an answer that neither says nor does anything. */
function readJsonAnswer(text: string): CanvasChatResult | null {
  const payload = parseCanvasPayload(text);
  const ops = sanitizeCanvasOps(payload?.ops);
  const reply = replyOrCount(payload?.reply ?? "", ops);
  if (!reply) return null;
  return { reply, ops, toolCalls: ops.map((op) => ({ name: op.op, args: { ...op } })) };
}

function normalizeHistory(history: readonly CanvasChatTurn[] = []): LlmMessage[] {
  return history
    .slice(-HISTORY_LIMIT)
    .map(({ role, content }) => ({ role, content: clampText(content) ?? "" }))
    .filter(({ content }) => content.trim());
}
