import type { PipelineKind } from "../../shared/types/pipeline.ts";
import { BusinessException } from "./errors.ts";
import { extractJson, type Json } from "./json.ts";
import { callLlm, type ModelAnswer } from "./modelCall.ts";
import { buildPrompt, type PromptContext } from "./prompts/dispatcher.ts";
import type { Send } from "./run.ts";

interface JsonStep<T> {
  prompt: PromptContext & { kind: PipelineKind };
  ready: string;
  asking: string;
  askingAt: number;
  reading: string;
  /** Null or an empty list when the reply holds nothing usable. */
  read: (value: Json) => T | null;
  unusable: string;
}

/** Asks the model for JSON and reads records out of its reply. */
export async function askForRecords<T>(
  step: JsonStep<T>,
  send: Send,
  signal: AbortSignal,
): Promise<{ found: T; trace: ModelAnswer["trace"] }> {
  send("planning", 10, step.ready);
  const prompt = buildPrompt(step.prompt);
  send("generating", step.askingAt, step.asking);
  const { text, cutOffNote, trace } = await callLlm(prompt, { json: true, signal });
  send("generating", 55, step.reading);
  const found = step.read(extractJson(text));
  if (found === null || (Array.isArray(found) && found.length === 0)) {
    throw new BusinessException(step.unusable + cutOffNote);
  }
  return { found, trace };
}
