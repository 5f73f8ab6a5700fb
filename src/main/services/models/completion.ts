import { isRecord } from "../../../shared/isRecord.ts";

/** The reply text of a chat completion; empty when it holds none. */
export function extractText(payload: unknown): string {
  const content = firstChoice(payload, "message")?.content;
  if (typeof content === "string") return content;
  if (!Array.isArray(content)) return "";
  return content
    .map((part) => (isRecord(part) && typeof part.text === "string" ? part.text : ""))
    .join("");
}

/** The piece of text on one line of a streamed completion; empty when it holds none. */
export function extractPiece(line: string): string {
  const trimmed = line.trim();
  if (!trimmed.startsWith("data:")) return "";
  const content = firstChoice(parseJson(trimmed.slice("data:".length)), "delta")?.content;
  return typeof content === "string" ? content : "";
}

/** Nothing when the text is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function firstChoice(payload: unknown, part: string): Record<string, unknown> | undefined {
  const choices = isRecord(payload) ? payload.choices : undefined;
  const choice: unknown = Array.isArray(choices) ? choices[0] : undefined;
  const found = isRecord(choice) ? choice[part] : undefined;
  return isRecord(found) ? found : undefined;
}
