import { randomCharacters } from "./randomCharacters.ts";
import { collapseBlanks, cutText } from "./text.ts";
import { type ChatMessage, DEFAULT_TITLE, type Session } from "./types/session.ts";

const TITLE_LENGTH = 24;
/** What each file that goes along with a message begins with. */
export const ATTACHMENT = "【附件：";
/** Stands below an answer that was asked for without them. */
export const HISTORY_REFUSED = "服务商没有收下更早的对话，这次回复没有参考它们。";

export function newMessageId(): string {
  return `msg_${Date.now().toString(36)}${randomCharacters(6)}`;
}

/** A reply stands behind its question, whatever was said meanwhile, and in the place of its beginning. */
export function withMessage<M extends ChatMessage>(messages: readonly M[], message: M): M[] {
  const others = messages.filter(({ id }) => id !== message.id);
  const question = others.findLastIndex(({ id }) => id === message.replyTo);
  return others.toSpliced(question < 0 ? others.length : question + 1, 0, message);
}

/** A chat without a name is named by what was typed first in it. */
export function titleWith(
  { title }: Pick<Session, "title">,
  { role, content }: Pick<ChatMessage, "role" | "content">,
): string {
  const isNamed = title !== DEFAULT_TITLE || role !== "user";
  const [typed = ""] = content.split(`\n\n${ATTACHMENT}`, 1);
  return isNamed ? title : collapseBlanks(cutText(typed, TITLE_LENGTH));
}
