import { randomUUID } from "node:crypto";
import type { ChatMessage, Session, SessionStatus } from "../../../shared/types/session.ts";
import { recordsIn } from "../../base/asRecord.ts";

export const DEFAULT_TITLE = "新会话";

type Stored = Record<string, unknown>;

/** A session of a file that was changed by hand may lack what the program counts on. */
export function completeSession(stored: Stored): Session {
  const messages = recordsIn(stored.messages).map(completeMessage);
  const createdAt = textOr(stored.createdAt, messages[0]?.createdAt ?? "");
  return {
    ...(stored as unknown as Session),
    id: textOr(stored.id) || randomUUID(),
    title: textOr(stored.title, DEFAULT_TITLE),
    projectId: textOr(stored.projectId) || null,
    createdAt,
    updatedAt: textOr(stored.updatedAt, messages.at(-1)?.createdAt || createdAt),
    status: textOr(stored.status, "idle") as SessionStatus,
    messages,
  };
}

function completeMessage(stored: Stored): ChatMessage {
  return {
    ...(stored as unknown as ChatMessage),
    id: textOr(stored.id) || randomUUID(),
    content: textOr(stored.content),
    createdAt: textOr(stored.createdAt),
  };
}

function textOr(value: unknown, otherwise = ""): string {
  return typeof value === "string" ? value : otherwise;
}
