import { spokenRefusal } from "../../../shared/spokenRefusal.ts";
import { countNonBlank } from "../../../shared/text.ts";
import type { ChatMessage } from "../../../shared/types/session.ts";

export interface Reply {
  content: string;
  error?: string;
  /** It stopped before its end. */
  cutOff?: boolean;
  /** The creator ended it: `error` tells of no failure. */
  stopped?: boolean;
}

/** What the model said last, be it a failure; empty messages are no reply. */
export function lastAssistantReply(messages: readonly ChatMessage[] | undefined): Reply | null {
  for (const message of messages?.toReversed() ?? []) {
    const reply = message.role === "assistant" ? replyIn(message) : null;
    if (reply) return reply;
  }
  return null;
}

export function replyIn({ content, error, cutOff, stopped }: ChatMessage): Reply | null {
  if (error?.trim()) return { content: content || error, error, ...(stopped && { stopped }) };
  const refusal = spokenRefusal(content);
  if (refusal) return { content: refusal, error: refusal };
  return content.trim() ? { content, ...(cutOff && { cutOff }) } : null;
}

/** How much of a reply has come, as the creator reads it; nothing before the first words. */
export function comeSoFar(text: string): string {
  const tens = Math.floor(countNonBlank(text) / 10) * 10;
  return tens > 0 ? `已写 ${tens.toLocaleString("en-US")} 字` : "";
}
