import type { Artifact } from "../../shared/types/project.ts";
import type { AppSettings } from "../../shared/types/settings.ts";
import { type LlmOptions, llmComplete } from "../services/models/llm.ts";
import { getSettingsSync } from "../services/settings/settings.ts";
import { promptDigest } from "./artifacts.ts";
import type { PromptPair } from "./prompts/dispatcher.ts";

export interface ModelAnswer {
  text: string;
  /** What an artifact records of the call. */
  trace: Pick<Artifact, "prompt" | "providerId" | "model" | "content">;
}

/** The channel, model and parameters that the creator has set. */
export function optionsOf({
  activeProviderId,
  activeModel,
  temperature,
  maxTokens,
}: AppSettings): LlmOptions {
  return {
    ...(activeProviderId ? { providerId: activeProviderId } : {}),
    ...(activeModel ? { model: activeModel } : {}),
    temperature,
    maxTokens,
  };
}

/** One model call of a run, with the channel, model and parameters of the settings. */
export async function callLlm(
  prompt: PromptPair,
  options: { json?: true; signal: AbortSignal },
): Promise<ModelAnswer> {
  const settings = getSettingsSync();
  const text = await llmComplete(
    [
      { role: "system", content: prompt.system },
      { role: "user", content: prompt.user },
    ],
    { ...optionsOf(settings), ...options },
  );
  return {
    text,
    trace: {
      prompt: promptDigest(prompt),
      providerId: settings.activeProviderId || "(active)",
      model: settings.activeModel || "(active)",
      content: text,
    },
  };
}
