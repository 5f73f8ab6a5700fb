import { mayHaveArrived, PROXY_TIMEOUTS } from "../../base/askToMake.ts";
import { fetchStream, textOf } from "../../base/http.ts";
import { chatCompletionsUrl, chatRequest } from "./channels.ts";
import type { LlmReply } from "./completion.ts";
import { readAnswer } from "./readAnswer.ts";
import { Refusal } from "./refusal.ts";
import type { Wishes } from "./terms.ts";
import { FIRST_WORD_MS, isTimeout, NoAnswer } from "./wholeAnswer.ts";

/** An answer may take as long as it needs, as long as it goes on coming. */
const SILENCE_LIMIT_MS = 120_000;
/** A request that was lost after so long without a word had reached the model: it wrote, and was paid for. */
const PASSED_ON_MS = 20_000;

/** An answer that is longer goes round in circles. */
const CHARACTERS_PER_TOKEN = 20;
const NEVER_TOO_LONG = 100_000;

/** One request, and its answer as it comes. */
export async function streamedAnswer(
  { provider, maxTokens }: Wishes,
  body: string,
  signal?: AbortSignal,
  onPiece = (_piece: string) => {},
): Promise<LlmReply> {
  const longest = Math.max(NEVER_TOO_LONG, maxTokens * CHARACTERS_PER_TOKEN);
  const asked = Date.now();
  let hasBegun = false;
  const patience = () => (hasBegun ? SILENCE_LIMIT_MS : FIRST_WORD_MS);
  try {
    const request = { ...chatRequest(provider, body), signal };
    const answer = await fetchStream(chatCompletionsUrl(provider), patience, request);
    if (!answer.ok) {
      throw new Refusal(answer.status, await textOf(answer), restIn(answer.headers));
    }
    return await readAnswer(answer.pieces, longest, (piece) => {
      hasBegun = true;
      onPiece(piece);
    });
  } catch (error) {
    const waitedMs = Date.now() - asked;
    const isLost =
      error instanceof Refusal ? PROXY_TIMEOUTS.includes(error.status) : mayHaveArrived(error);
    const wasPassedOn = isTimeout(error) || (isLost && waitedMs > PASSED_ON_MS);
    throw wasPassedOn && !hasBegun ? new NoAnswer(waitedMs) : error;
  }
}

/** What a server's `Retry-After` asks for, in seconds or as a date. */
function restIn(headers: Headers): number {
  const value = headers.get("Retry-After") ?? "";
  const ms = /^\d+$/.test(value) ? Number(value) * 1000 : Date.parse(value) - Date.now();
  return Math.max(ms || 0, 0);
}
