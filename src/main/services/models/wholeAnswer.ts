import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { fetchWhole, textIn } from "../../base/http.ts";
import { RequestFailure } from "../../base/httpFailure.ts";
import { chatCompletionsUrl, chatRequest } from "./channels.ts";
import { Refusal } from "./refusal.ts";

/** Models on the creator's own computer read a long text for minutes before they write. */
export const FIRST_WORD_MS = 600_000;

const LONGEST_ANSWER = 16 * 2 ** 20;

/** The model was waited for in vain. Another request would wait as long, and be paid for like the first. */
export class NoAnswer extends Error {
  constructor(waitedMs = FIRST_WORD_MS) {
    const minutes = Math.max(1, Math.round(waitedMs / 60_000));
    super(`等了 ${minutes} 分钟，模型还没有回答。请稍后重试，或更换模型。`);
  }
}

export function isTimeout(error: unknown): boolean {
  return error instanceof RequestFailure && error.kind === "timeout";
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
