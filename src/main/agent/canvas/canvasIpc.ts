import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type { CanvasChatResult, CanvasChatTurn } from "../../../shared/types/canvas.ts";
import { handle } from "../../base/handlers.ts";
import { type CanvasInstruction, runCanvasChat } from "./canvasChat.ts";

export function registerCanvasIpc(): void {
  handle("canvas", { chat: answerCanvasChat });
}

async function answerCanvasChat(request: unknown): Promise<CanvasChatResult> {
  const { message } = isRecord(request) ? request : {};
  if (!isRecord(request) || typeof message !== "string" || !message.trim()) {
    throw new Error(
      "canvas.chat 参数错误：需要 { message: string, canvas: { nodes, edges, viewport } }",
    );
  }
  try {
    return await runCanvasChat(normalizeRequest(request, message));
  } catch (error) {
    const reason = messageOf(error);
    console.error(`[canvas:chat] 未预期异常：${reason}`);
    return { reply: `画布助手出错：${reason}`, ops: [] };
  }
}

/** Whatever the page left out or mistook is made up for. */
function normalizeRequest(
  { projectId, canvas, history, model }: Record<string, unknown>,
  message: string,
): CanvasInstruction {
  const doc: Record<string, unknown> = isRecord(canvas) ? canvas : {};
  return {
    projectId: typeof projectId === "string" ? projectId : "",
    message,
    canvas: {
      nodes: Array.isArray(doc.nodes) ? doc.nodes : [],
      edges: Array.isArray(doc.edges) ? doc.edges : [],
    },
    history: Array.isArray(history) ? history.filter(isTurn) : [],
    ...(typeof model === "string" && { model }),
  };
}

function isTurn(entry: unknown): entry is CanvasChatTurn {
  if (!isRecord(entry) || typeof entry.content !== "string") return false;
  return entry.role === "user" || entry.role === "assistant";
}
