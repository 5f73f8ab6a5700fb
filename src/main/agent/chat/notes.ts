import { newMessageId } from "../../../shared/chatMessages.ts";
import type { ChatMessage, SessionStatus } from "../../../shared/types/session.ts";
import { pushToRenderer } from "../../base/push.ts";
import { withPicturesInFiles } from "../../services/sessions/chatPictures.ts";
import {
  appendMessage,
  getSession,
  updateSessionStatus,
} from "../../services/sessions/sessions.ts";

export function newMessage(
  role: ChatMessage["role"],
  content: string,
  extras: Partial<Omit<ChatMessage, "role" | "content" | "createdAt">> = {},
): ChatMessage {
  return { id: newMessageId(), role, content, createdAt: new Date().toISOString(), ...extras };
}

/** Stores an assistant's message and shows it. A chat removed in the meantime stays removed. */
export async function postMessage(
  sessionId: string,
  said: ChatMessage,
  status?: SessionStatus,
): Promise<void> {
  if (!(await getSession(sessionId))) return;
  const message = { ...said, content: await withPicturesInFiles(said.content, sessionId) };
  await appendMessage(sessionId, message);
  if (status) await updateSessionStatus(sessionId, status);
  const { error } = message;
  pushToRenderer("chatDone", { sessionId, message, ...(error ? { error } : {}) });
}

/** A note without a model call: the answer to a message, or news at the end of the chat. */
export async function replyDirect(
  sessionId: string,
  text: string,
  answered?: ChatMessage,
  more?: Pick<ChatMessage, "refusal">,
): Promise<void> {
  try {
    const place = answered && { replyTo: answered.id };
    await postMessage(sessionId, newMessage("assistant", text, { ...place, ...more }));
  } catch (error) {
    console.error("[agent] 会话消息没有保存:", error);
  }
}
