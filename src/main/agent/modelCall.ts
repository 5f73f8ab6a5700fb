import type { Artifact } from "../../shared/types/project.ts";
import { llmComplete } from "../services/models/llm.ts";
import { getSettingsSync } from "../services/settings/settings.ts";
import { promptDigest } from "./artifacts.ts";
import type { PromptPair } from "./prompts/dispatcher.ts";

export interface ModelAnswer {
  text: string;
  /** What an artifact records of the call. */
  trace: Pick<Artifact, "prompt" | "providerId" | "model" | "content">;
}

/** One model call of a run, with the channel, model and parameters of the settings. */
export async function callLlm(
  prompt: PromptPair,
  options: { json?: true; signal: AbortSignal },
): Promise<ModelAnswer> {
  const { activeProviderId, activeModel, temperature, maxTokens } = getSettingsSync();
  const text = await llmComplete(
    [
      { role: "system", content: prompt.system },
      { role: "user", content: prompt.user },
    ],
    {
      ...(activeProviderId ? { providerId: activeProviderId } : {}),
      ...(activeModel ? { model: activeModel } : {}),
      temperature,
      maxTokens,
      ...options,
    },
  );
  return {
    text,
    trace: {
      prompt: promptDigest(prompt),
      providerId: activeProviderId || "(active)",
      model: activeModel || "(active)",
      content: text,
    },
  };
}
