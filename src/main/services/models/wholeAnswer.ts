import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { RequestFailure } from "../../base/httpFailure.ts";
import { parseJson } from "../../base/parseJson.ts";
import { chatCompletionsUrl, chatRequest } from "./channels.ts";
import { Refusal } from "./refusal.ts";
import { askOnTerms, type Wishes } from "./terms.ts";

/** Models on the creator's own computer read a long text for minutes before they write. */
export const FIRST_WORD_MS = 600_000;

const LONGEST_ANSWER = 16 * 2 ** 20;

/** The model was waited for in vain. Another request would wait as long, and be paid for like the first. */
export class NoAnswer extends Error {
  constructor() {
    super("等了 10 分钟，模型还没有回答。请稍后重试，或更换模型。");
  }
}

export function isTimeout(error: unknown): boolean {
  return error instanceof RequestFailure && error.kind === "timeout";
}

/** One request for an answer that has to be whole: what it holds can't be read piece by piece. */
export async function askWhole(
  wishes: Omit<Wishes, "stream">,
  signal?: AbortSignal,
): Promise<{ payload: unknown; isLimited: boolean }> {
  const { answer, isLimited } = await askOnTerms(wishes, (body) =>
    wholeAnswer(wishes.provider, body, FIRST_WORD_MS, signal),
  ).catch((error) => {
    throw isTimeout(error) ? new NoAnswer() : error;
  });
  return { payload: parseJson(textIn(answer)), isLimited };
}

export async function wholeAnswer(
  provider: ProviderConfig,
  request: string,
  limitMs: number,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const { ok, status, body } = await fetchWhole(
    chatCompletionsUrl(provider),
    limitMs,
    { ...chatRequest(provider, request), signal },
    LONGEST_ANSWER,
  );
  if (!ok) throw new Refusal(status, textIn(body));
  return body;
}
