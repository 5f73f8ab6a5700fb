import { isRecord } from "../../../shared/isRecord.ts";
import { parseJson } from "../../base/parseJson.ts";
import { extractJson, firstFencedBlock, wholeRecords } from "../json.ts";

export interface CanvasPayload {
  reply: string;
  /** As the model wrote them. */
  ops: unknown[];
  /** The answer breaks off behind these operations. */
  isCutOff?: boolean;
}

/** Reads what the model answers in place of tool calls; null without usable JSON. */
export function parseCanvasPayload(answer: string): CanvasPayload | null {
  const text = stripCodeFence(answer);
  const slice = sliceBalancedJson(text) ?? text;
  const value =
    parseJson(slice) ??
    parseJson(tolerantJsonFix(slice)) ??
    parseJson(text) ??
    parseJson(tolerantJsonFix(text)) ??
    extractJson(text);
  if (Array.isArray(value)) return { reply: "", ops: value };
  // The only whole record of a list that breaks off is no answer by itself.
  if (!isRecord(value) || "op" in value) {
    const ops = wholeRecords(text);
    return ops.length > 0 ? { reply: "", ops, isCutOff: true } : null;
  }
  const ops = value.ops ?? value.operations ?? value.actions;
  const reply = value.reply ?? value.message ?? value.text ?? value.say;
  return { reply: typeof reply === "string" ? reply : "", ops: Array.isArray(ops) ? ops : [] };
}

function stripCodeFence(text: string): string {
  // Trimming takes a byte-order mark away too.
  return firstFencedBlock(text) || text.trim();
}

/** What models get wrong: commas before a closing bracket, and curly quotes. */
function tolerantJsonFix(text: string): string {
  return text
    .replace(/,\s*([}\]])/g, "$1")
    .replace(/[“”]/g, '"')
    .replace(/[‘’]/g, "'");
}

/** From the first bracket to the one that closes it. */
function sliceBalancedJson(text: string): string | null {
  const start = text.search(/[{[]/);
  if (start < 0) return null;
  const open = text[start];
  const close = open === "{" ? "}" : "]";
  let depth = 0;
  let isInString = false;
  for (let at = start; at < text.length; at += 1) {
    const char = text[at];
    if (isInString && char === "\\") at += 1;
    else if (char === '"') isInString = !isInString;
    else if (isInString) continue;
    else if (char === open) depth += 1;
    else if (char === close) {
      depth -= 1;
      if (depth === 0) return text.slice(start, at + 1);
    }
  }
  return null;
}
