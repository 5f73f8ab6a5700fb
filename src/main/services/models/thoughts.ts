const OPEN = "<think>";
const CLOSE = "</think>";

/** Reads a reply piece by piece and passes on the answer without the thoughts before it. */
export interface AnswerReader {
  /** What is certain to belong to the answer by now. */
  take(piece: string): string;
  /** What still waited when the reply ended. */
  end(): string;
}

export function answerReader(): AnswerReader {
  let state: "undecided" | "thinking" | "answering" = "undecided";
  let hasThoughts = false;
  let waiting = "";

  /** Blanks between thoughts and answer belong to neither. */
  function release(): string {
    const text = hasThoughts ? waiting.trimStart() : waiting;
    waiting = "";
    return text;
  }

  return {
    take(piece) {
      if (state === "answering") return piece;
      waiting += piece;
      for (;;) {
        if (state === "thinking") {
          const end = waiting.indexOf(CLOSE);
          if (end < 0) {
            // The closing tag may have come in part.
            waiting = waiting.slice(1 - CLOSE.length);
            return "";
          }
          waiting = waiting.slice(end + CLOSE.length);
          state = "undecided";
        }
        const start = waiting.trimStart();
        if (!start.startsWith(OPEN)) {
          if (OPEN.startsWith(start)) return "";
          state = "answering";
          return release();
        }
        waiting = start.slice(OPEN.length);
        state = "thinking";
        hasThoughts = true;
      }
    },
    end: () => (state === "undecided" ? release() : ""),
  };
}

/** A whole reply's answer. Some servers leave the opening tag out. */
export function withoutThoughts(reply: string): string {
  const reader = answerReader();
  const answer = reader.take(reply) + reader.end();
  const end = answer.indexOf(CLOSE);
  const isThought = end >= 0 && !answer.slice(0, end).includes(OPEN);
  return isThought ? answer.slice(end + CLOSE.length).trimStart() : answer;
}
