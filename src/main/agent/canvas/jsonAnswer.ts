import { extractJson, objectWith, pick, pickStr, wholeRecords } from "../json.ts";

export interface CanvasPayload {
  reply: string;
  /** As the model wrote them. */
  ops: unknown[];
  /** The answer breaks off behind these operations. */
  isCutOff?: boolean;
}

const OPS = ["ops", "operations", "actions"];
const REPLY = ["reply", "message", "text", "say"];

/** Reads what the model answers in place of tool calls; null without usable JSON. */
export function parseCanvasPayload(answer: string): CanvasPayload | null {
  const value = extractJson(answer);
  if (value === null) {
    const ops = wholeRecords(answer);
    return ops.length > 0 ? { reply: "", ops, isCutOff: true } : null;
  }
  // An operation may have a text of its own.
  const reply = objectWith(value, "op") ? null : objectWith(value, ...REPLY);
  const payload = objectWith(value, ...OPS) ?? reply;
  if (payload) {
    const ops = pick(payload, ...OPS) ?? [];
    return { reply: pickStr(payload, "", ...REPLY), ops: [ops].flat() };
  }
  return typeof value === "object" ? { reply: "", ops: [value].flat() } : null;
}
