import { isRecord } from "../../../shared/isRecord.ts";
import type { CanvasToolCall } from "../../../shared/types/canvas.ts";
import { asRecord } from "../../base/asRecord.ts";
import { parseJson } from "../../base/parseJson.ts";
import { endOf, extractText, replyMessage } from "../../services/models/completion.ts";

/** The text and the function calls of a chat completion, and whether its end is missing. */
export function extractToolCalls(payload: unknown): {
  reply: string;
  calls: CanvasToolCall[];
  isCutOff: boolean;
} {
  const message = replyMessage(payload);
  const listed = Array.isArray(message?.tool_calls) ? message.tool_calls : [];
  const functions = listed.map((call) => (isRecord(call) ? call.function : undefined));
  return {
    reply: extractText(payload),
    isCutOff: endOf(payload).isCutOff,
    // Older servers send a single call in a field of its own.
    calls: [...functions, message?.function_call].flatMap((call) => {
      if (!isRecord(call) || typeof call.name !== "string" || !call.name) return [];
      const args = typeof call.arguments === "string" ? parseJson(call.arguments) : undefined;
      return [{ name: call.name, args: asRecord(args) }];
    }),
  };
}
