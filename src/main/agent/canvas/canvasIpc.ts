import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type {
  CanvasChatRequest,
  CanvasChatResult,
  CanvasChatTurn,
} from "../../../shared/types/canvas.ts";
import { asRecord } from "../../base/asRecord.ts";
import { handle } from "../../base/handlers.ts";
import { runState } from "../../base/runState.ts";
import { failed, runCanvasChat } from "./canvasChat.ts";

/** For each project the one that ends its newest instruction. */
const state = runState(() => ({ stops: new Map<string, AbortController>() }));

export function registerCanvasIpc(): void {
  handle("canvas", { chat: answerCanvasChat, stopChat });
}

function stopChat(projectId: string): void {
  state().stops.get(projectId)?.abort(new Error("已取消"));
}

async function answerCanvasChat(request: unknown): Promise<CanvasChatResult> {
  const fields = asRecord(request);
  const { message } = fields;
  if (typeof message !== "string" || !message.trim()) {
    throw new Error(
      "canvas.chat 参数错误：需要 { message: string, canvas: { nodes, edges, viewport } }",
    );
  }
  const wish = normalizeRequest(fields, message);
  const stop = new AbortController();
  state().stops.set(wish.projectId, stop);
  try {
    return await runCanvasChat(wish, stop.signal);
  } catch (error) {
    const reason = messageOf(error);
    console.error(`[canvas:chat] 未预期异常：${reason}`);
    return failed(`画布助手出错：${reason}`);
  }
}

/** Whatever the page left out or mistook is made up for. */
function normalizeRequest(
  { projectId, canvas, history, lacksHistory, model }: Record<string, unknown>,
  message: string,
): CanvasChatRequest {
  const { nodes, edges } = asRecord(canvas);
  return {
    projectId: typeof projectId === "string" ? projectId : "",
    message,
    canvas: {
      nodes: Array.isArray(nodes) ? nodes : [],
      edges: Array.isArray(edges) ? edges : [],
    },
    history: Array.isArray(history) ? history.filter(isTurn) : [],
    lacksHistory: lacksHistory === true,
    ...(typeof model === "string" && { model }),
  };
}

function isTurn(entry: unknown): entry is CanvasChatTurn {
  if (!isRecord(entry) || typeof entry.content !== "string") return false;
  return entry.role === "user" || entry.role === "assistant";
}
