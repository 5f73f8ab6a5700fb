import { list, record, type TypeOf, text } from "../../../shared/shape.ts";
import { chatMessage } from "../../../shared/types/session.ts";
import { createStore } from "../../base/store.ts";

const replyLeft = record({ sessionId: text(), question: chatMessage, reply: chatMessage });
/** A question and what has come of its reply, as the chat is to have them if the program is killed now. */
export interface ReplyLeft extends TypeOf<typeof replyLeft> {}

/** Beside the chats: their file may be too long to be written every few seconds. */
const store = createStore({
  name: "replies-under-way.json",
  shape: list(replyLeft),
  open: (stored): ReplyLeft[] => stored ?? [],
  close: (replies) => replies,
});

const WRITE_EVERY_MS = 3000;

export const repliesLeft = store.get;

/** Writes down what has come, now and every few seconds, until the chats have the reply itself. */
export function writeWhatCame(whatCame: () => ReplyLeft): (stored: Promise<void>) => void {
  let written = "";
  function write(): void {
    const left = whatCame();
    if (left.reply.content === written) return;
    written = left.reply.content;
    store.change("ignore", (replies) => [...without(replies, [left]), left]);
  }
  write();
  const timer = setInterval(write, WRITE_EVERY_MS).unref();
  return (stored) => {
    clearInterval(timer);
    void stored.then(() => dropRepliesLeft([whatCame()]));
  };
}

export function dropRepliesLeft(dropped: readonly ReplyLeft[]): void {
  store.change("ignore", (replies) => without(replies, dropped));
}

function without(replies: readonly ReplyLeft[], dropped: readonly ReplyLeft[]): ReplyLeft[] {
  const ids = dropped.map(({ reply }) => reply.id);
  return replies.filter(({ reply }) => !ids.includes(reply.id));
}
