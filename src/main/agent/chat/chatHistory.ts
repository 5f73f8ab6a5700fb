import type { ChatMessage } from "../../../shared/types/session.ts";
import type { LlmMessage } from "../../services/models/llm.ts";
import { withCaptionsOnly } from "../../services/sessions/chatPictures.ts";

interface Turn {
  question: ChatMessage;
  answers: ChatMessage[];
}

/**
 * What the model may get of a chat before `asked`. Some servers insist on question and answer taking
 * turns, and what failed once would fail again: only what was answered goes along.
 */
export function historyOf(earlier: readonly ChatMessage[], asked: ChatMessage): LlmMessage[] {
  const turns = turnsIn(earlier)
    .filter(({ answers: [first] }) => first && hasWords(first))
    // A studio's text goes on from its own beginning, not from what is said beside it.
    .filter(({ question }) => question.oneShot || !asked.oneShot);
  const newest = new Map(turns.map((turn) => [firstTryOf(turn.question), turn]));
  newest.delete(firstTryOf(asked));
  return [...newest.values()].flatMap(({ question, answers }) => [
    { role: "user", content: question.content },
    { role: "assistant", content: answers.filter(hasWords).map(wordsOf).join("\n\n") },
  ]);
}

function turnsIn(messages: readonly ChatMessage[]): Turn[] {
  const turns: Turn[] = [];
  for (const message of messages) {
    if (message.role === "user") turns.push({ question: message, answers: [] });
    else if (message.role === "assistant") turns.at(-1)?.answers.push(message);
  }
  return turns;
}

const firstTryOf = ({ id, firstTry }: ChatMessage) => firstTry ?? id;

/** A failure before the first word stands in the place of the reply. */
const hasWords = ({ content, error, refusal }: ChatMessage) =>
  !refusal && content.trim() !== "" && content !== error;

function wordsOf({ content, error }: ChatMessage): string {
  const words = withCaptionsOnly(content);
  return error ? `${words}\n\n（回复到这里中断：${error}）` : words;
}
