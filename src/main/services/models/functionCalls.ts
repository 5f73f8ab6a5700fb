import { isRecord } from "../../../shared/isRecord.ts";
import { recordsIn } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { parseJson } from "../../base/parseJson.ts";

/** A function that a model calls, as far as it has come. */
export interface FunctionCall {
  name: string;
  /** JSON. */
  args: string;
  /** Its number among the calls. */
  index: unknown;
}

/**
 * Adds to a reply what a message, or the next piece of one, holds of calls. Answers how many characters
 * that are.
 */
export function addCalls(
  reply: { calls?: FunctionCall[] },
  { tool_calls, function_call }: Record<string, unknown> = {},
): number {
  let length = 0;
  // Older servers send a single call in a field of its own.
  const entries = [...recordsIn(tool_calls), { function: function_call }];
  for (const [place, { index = place, function: called }] of entries.entries()) {
    if (!isRecord(called)) continue;
    const name = asText(called.name);
    const args = asText(called.arguments);
    length += name.length + args.length;
    reply.calls ??= [];
    const begun = reply.calls.findLast((call) => call.index === index);
    // Some servers give all calls one number: there a name behind whole arguments begins the next one.
    const isNext = !begun || (name && parseJson(begun.args) !== undefined);
    if (isNext) reply.calls.push({ name, args, index });
    else begun.args += args;
  }
  return length;
}
