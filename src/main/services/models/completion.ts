import { isRecord } from "../../../shared/isRecord.ts";
import { isWebPage } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { failureIn, Refusal } from "./refusal.ts";
import { withoutThoughts } from "./thoughts.ts";

/** Some servers answer 200 first and tell of the failure afterwards. */
const AGREED = 200;
/** The data of the last event of a stream. */
export const END_MARK = "[DONE]";

export interface LlmReply {
  text: string;
  /** The answer's end is missing: the token limit was reached, or the server stopped in the middle. */
  isCutOff: boolean;
  /** It was the server that stopped, not the limit. */
  isDropped?: boolean;
  /** The limit is the server's own: a higher one in the settings changes nothing. */
  isServersLimit?: boolean;
  /** It would have gone on for ever. */
  isEndless?: boolean;
  /** Why the model or its server refused to write on, in its own word. */
  refusal?: string;
}

const REFUSALS = ["content_filter", "sensitive", "safety", "refusal"];

/** A whole answer of a server. One that holds a failure in place of a reply fails. */
export function readReply(body: string): LlmReply {
  if (isWebPage(body)) throw new Refusal(AGREED, body);
  const payload = parseJson(body);
  failOnError(payload);
  // Some servers tell of a failure in fields of their own.
  if (isRecord(payload) && !Array.isArray(payload.choices)) throw new Refusal(AGREED, body);
  return { text: extractText(payload), ...endOf(payload) };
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
  return {
    text: textIn(recordIn(firstChoice(payload), "delta")?.content),
    ...endOf(payload),
    isEnd: data.trim() === END_MARK || Boolean(firstChoice(payload)?.finish_reason),
  };
}

/** The reply text of a chat completion; empty when it holds none. */
export function extractText(payload: unknown): string {
  return withoutThoughts(textIn(replyMessage(payload)?.content));
}

/** Some servers send a list of parts in place of a text. */
function textIn(content: unknown): string {
  if (typeof content === "string") return content;
  if (!Array.isArray(content)) return "";
  return content
    .map((part) => (isRecord(part) && typeof part.text === "string" ? part.text : ""))
    .join("");
}

export function replyMessage(payload: unknown): Record<string, unknown> | undefined {
  return recordIn(firstChoice(payload), "message");
}

function failOnError(payload: unknown): void {
  const isFailure = isRecord(payload) && payload.error && failureIn(payload).words;
  if (isFailure) throw new Refusal(AGREED, JSON.stringify(payload));
}

/** A reason that isn't known is an ordinary end. */
export function endOf(payload: unknown): Pick<LlmReply, "isCutOff" | "refusal"> {
  const reason = String(firstChoice(payload)?.finish_reason).toLowerCase();
  return { isCutOff: reason === "length", ...(REFUSALS.includes(reason) && { refusal: reason }) };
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
