import type { ChatMessage, SessionStatus } from "../../../shared/types/session.ts";
import { pushToRenderer } from "../../base/push.ts";
import {
  appendMessage,
  getSession,
  updateSessionStatus,
} from "../../services/sessions/sessions.ts";
import { uid } from "../records.ts";

export function newMessage(
  role: ChatMessage["role"],
  content: string,
  extras: Partial<Omit<ChatMessage, "role" | "content" | "createdAt">> = {},
): ChatMessage {
  return { id: uid("msg_"), role, content, createdAt: new Date().toISOString(), ...extras };
}

/** Stores an assistant's message and shows it. A chat removed in the meantime stays removed. */
export async function postMessage(
  sessionId: string,
  message: ChatMessage,
  status?: SessionStatus,
): Promise<void> {
  if (!(await getSession(sessionId))) return;
  await appendMessage(sessionId, message);
  if (status) await updateSessionStatus(sessionId, status);
  const { error } = message;
  pushToRenderer("chatDone", { sessionId, message, ...(error ? { error } : {}) });
}

/** An answer without a model call. */
export async function replyDirect(sessionId: string, text: string): Promise<void> {
  try {
    await postMessage(sessionId, newMessage("assistant", text));
  } catch (error) {
    console.error("[agent] 会话消息没有保存:", error);
  }
}
