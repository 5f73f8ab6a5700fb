import { isRecord } from "../../../shared/isRecord.ts";
import { cutText } from "../../../shared/text.ts";
import { isWebPage } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { withoutThoughts } from "./thoughts.ts";

export const ANSWERED_BY_A_PAGE =
  "接口地址返回的是网页，不是模型的回复。请检查接口地址，它通常以 /v1 结尾。";

export interface LlmReply {
  text: string;
  /** The answer's end is missing: the token limit was reached, or the server stopped in the middle. */
  isCutOff: boolean;
}

/** A whole answer of a server. One that holds a failure in place of a reply fails. */
export function readReply(body: string): LlmReply {
  if (isWebPage(body)) throw new Error(ANSWERED_BY_A_PAGE);
  const payload = parseJson(body);
  failOnError(payload);
  return { text: extractText(payload), isCutOff: endsAtLimit(payload) };
}

/** The data of one line of a streamed answer; nothing when the line is no event. */
export function eventData(line: string): string | undefined {
  const trimmed = line.trim();
  return trimmed.startsWith("data:") ? trimmed.slice("data:".length) : undefined;
}

/**
 * One event of a streamed answer; its text may belong to the model's thoughts. `isEnd`: the server says
 * that the answer ends here.
 */
export function readPiece(data: string): LlmReply & { isEnd: boolean } {
  const payload = parseJson(data);
  failOnError(payload);
  const content = recordIn(firstChoice(payload), "delta")?.content;
  return {
    text: typeof content === "string" ? content : "",
    isCutOff: endsAtLimit(payload),
    isEnd: data.trim() === "[DONE]" || Boolean(firstChoice(payload)?.finish_reason),
  };
}

/** The reply text of a chat completion; empty when it holds none. */
export function extractText(payload: unknown): string {
  const content = replyMessage(payload)?.content;
  if (typeof content === "string") return withoutThoughts(content);
  if (!Array.isArray(content)) return "";
  return withoutThoughts(
    content
      .map((part) => (isRecord(part) && typeof part.text === "string" ? part.text : ""))
      .join(""),
  );
}

export function replyMessage(payload: unknown): Record<string, unknown> | undefined {
  return recordIn(firstChoice(payload), "message");
}

/** Some servers answer 200 first and tell of the failure afterwards. */
function failOnError(payload: unknown): void {
  const error = isRecord(payload) ? payload.error : undefined;
  const message = isRecord(error) ? error.message || error.code || error.type : error;
  if (message) throw new Error(`模型调用失败：${cutText(String(message), 500)}`);
}

function endsAtLimit(payload: unknown): boolean {
  return firstChoice(payload)?.finish_reason === "length";
}

function firstChoice(payload: unknown): Record<string, unknown> | undefined {
  const choices = isRecord(payload) ? payload.choices : undefined;
  const choice: unknown = Array.isArray(choices) ? choices[0] : undefined;
  return isRecord(choice) ? choice : undefined;
}

function recordIn(
  record: Record<string, unknown> | undefined,
  field: string,
): Record<string, unknown> | undefined {
  const found = record?.[field];
  return isRecord(found) ? found : undefined;
}
