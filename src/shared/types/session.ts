import { isRecord } from "../isRecord.ts";
import {
  flag,
  id,
  list,
  number,
  oneOf,
  optional,
  orNull,
  record,
  type TypeOf,
  text,
  time,
} from "../shape.ts";

export const DEFAULT_TITLE = "新会话";
/** The `error` of a reply that the creator stopped. */
export const REPLY_STOPPED = "已停止生成。";
/** The `error` of a reply that was under way when the program ended. */
export const REPLY_LEFT = "程序关闭时，回复还没写完。";

const sessionStatus = oneOf(["idle", "thinking", "streaming", "error"], "idle");
export type SessionStatus = TypeOf<typeof sessionStatus>;

export const chatMessage = record({
  id: id(),
  role: oneOf(["user", "assistant", "system"], "assistant"),
  content: text(),
  createdAt: time(),
  command: optional(text()),
  /** The message that it answers. */
  replyTo: optional(text()),
  /** The creator has sent the message again: the first one with that question. */
  firstTry: optional(text()),
  /** A studio's own prompt; the creator may go on talking in the same session. */
  oneShot: optional(flag()),
  /** Why the reply failed or broke off. `content` holds what had come of it, else the same sentence. */
  error: optional(text()),
  /** Nothing went wrong: the creator stopped the reply, or ended the program. */
  stopped: optional(flag()),
  /** The reply stopped before its end: at the token limit, or with the connection. */
  cutOff: optional(flag()),
  /** The server took only a part of what was said before. */
  lacksHistory: optional(flag()),
  /** The program refused a command: the model never hears of it. */
  refusal: optional(flag()),
});
export interface ChatMessage extends TypeOf<typeof chatMessage> {}

/** When the first or the last message of a session came. */
function timeOfMessage(messages: unknown, place: 0 | -1): string {
  const all: unknown[] = Array.isArray(messages) ? messages : [];
  const times = all.flatMap((message) =>
    isRecord(message) && typeof message.createdAt === "string" ? [message.createdAt] : [],
  );
  return times.at(place) ?? "";
}

const listed = {
  id: id(),
  title: text(DEFAULT_TITLE),
  projectId: orNull(text()),
  createdAt: text(({ record }) => timeOfMessage(record.messages, 0)),
  updatedAt: text(({ record }) => timeOfMessage(record.messages, -1)),
  status: sessionStatus,
};

export const session = record({ ...listed, messages: list(chatMessage) });
export interface Session extends TypeOf<typeof session> {}

/** What lists show of a session. */
export const sessionBrief = record({ ...listed, messageCount: number() });
export interface SessionBrief extends TypeOf<typeof sessionBrief> {}

export interface SessionInit {
  title?: string;
  projectId?: string | null;
}

export interface ChatRequest {
  sessionId: string;
  content: string;
  /** The message is to have it; the reply names it in `replyTo`. */
  id?: string;
  /** As the message is to have it. */
  firstTry?: string;
  /** A studio's own prompt: its reply may be as long as the settings allow. */
  oneShot?: boolean;
}

export interface ChatAnswer {
  ok: boolean;
  error?: string;
}

export interface ChatDelta {
  sessionId: string;
  messageId: string;
  /** The message that is being answered. */
  replyTo: string;
  delta: string;
}

export interface ChatDone {
  sessionId: string;
  message: ChatMessage;
  error?: string;
}
