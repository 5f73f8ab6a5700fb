import { defaultChannel, modelInUse } from "../../shared/channels.ts";
import type { Artifact } from "../../shared/types/project.ts";
import type { AppSettings } from "../../shared/types/settings.ts";
import { type LlmOptions, llmReply } from "../services/models/llm.ts";
import { getSettingsSync } from "../services/settings/settings.ts";
import { promptDigest } from "./artifacts.ts";
import type { PromptPair } from "./prompts/dispatcher.ts";

const CUT_OFF = "模型的回复达到了单次输出上限，结尾不完整；可到「设置」调高 maxTokens 后重试。";
const DROPPED = "模型的服务器没有发完回复就结束了，结尾不完整；请重试。";

export interface ModelAnswer {
  text: string;
  /** Follows the run's own message: says that the answer is cut off, empty when it is whole. */
  cutOffNote: string;
  /** What an artifact records of the call. */
  trace: Pick<Artifact, "prompt" | "providerId" | "model" | "content">;
}

/** `onText` is what `sendAsking` returned: nobody waits for a model without a sign of life. */
export type ModelCall = Pick<LlmOptions, "json" | "signal"> & Required<Pick<LlmOptions, "onText">>;

/** The channel and model that the screens show as the ones in use, with the creator's parameters. */
export function optionsOf(settings: AppSettings): LlmOptions {
  const { temperature, maxTokens } = settings;
  const providerId = defaultChannel(settings)?.id ?? settings.activeProviderId;
  const model = modelInUse(settings);
  return { ...(providerId && { providerId }), ...(model && { model }), temperature, maxTokens };
}

/** One model call of a run, with the channel, model and parameters of the settings. */
export async function callLlm(prompt: PromptPair, options: ModelCall): Promise<ModelAnswer> {
  const inUse = optionsOf(getSettingsSync());
  const { text, isCutOff, isDropped } = await llmReply(
    [
      { role: "system", content: prompt.system },
      { role: "user", content: prompt.user },
    ],
    { ...inUse, ...options },
  );
  return {
    text,
    cutOffNote: isCutOff ? (isDropped ? DROPPED : CUT_OFF) : "",
    trace: {
      prompt: promptDigest(prompt),
      providerId: inUse.providerId ?? "(active)",
      model: inUse.model ?? "(active)",
      content: text,
    },
  };
}
