import { fetchWhole, type HttpAnswer, type HttpRequest } from "./http.ts";
import { type FailureKind, RequestFailure } from "./httpFailure.ts";

const MAY_HAVE_ARRIVED: readonly FailureKind[] = ["timeout", "reset", "broken", "tooLong", "other"];
/** A proxy's words for the same; the second is one that many servers stand behind. */
export const PROXY_TIMEOUTS = [504, 524];

/** Whether the server may have the request, and only its answer is missing. */
export function mayHaveArrived(failure: unknown): boolean {
  return failure instanceof RequestFailure && MAY_HAVE_ARRIVED.includes(failure.kind);
}

/** Has a server make something that is paid for. */
export function askToMake(
  url: string,
  limitMs: number,
  request: HttpRequest,
  unanswered: Error,
): Promise<HttpAnswer> {
  return answerOnce(fetchWhole(url, limitMs, request), unanswered);
}

/**
 * The answer to a request that must not be sent twice. Fails with `unanswered` where it may have arrived and
 * only its answer is missing.
 */
export async function answerOnce(
  asked: Promise<HttpAnswer>,
  unanswered: Error,
): Promise<HttpAnswer> {
  const answer = await asked.catch((error) => {
    throw mayHaveArrived(error) ? unanswered : error;
  });
  if (PROXY_TIMEOUTS.includes(answer.status)) throw unanswered;
  return answer;
}
