import { defaultChannel, modelInUse } from "../../shared/channels.ts";
import { MODEL_FAILURES } from "../../shared/modelRemedies.ts";
import { spokenRefusal } from "../../shared/spokenRefusal.ts";
import type { Artifact } from "../../shared/types/project.ts";
import type { AppSettings } from "../../shared/types/settings.ts";
import type { LlmReply } from "../services/models/completion.ts";
import { type LlmOptions, llmComplete, ReplyEnded } from "../services/models/llm.ts";
import { getSettingsSync } from "../services/settings/settings.ts";
import { promptDigest } from "./artifacts.ts";
import { BusinessException } from "./errors.ts";
import type { PromptPair } from "./prompts/dispatcher.ts";

const SERVERS_LIMIT = "模型的回复达到了它自己的单次输出上限，结尾不完整；可更换模型后重试。";
const DROPPED = "模型的服务器没有发完回复就结束了，结尾不完整；请重试。";

export interface ModelAnswer {
  text: string;
  /** Follows the run's own message: says why the answer is cut off, empty when it is whole. */
  cutOffNote: string;
  /** The rest was refused, never came or would never have ended: nobody asks for it. */
  isRefused: boolean;
  /** What an artifact records of the call. */
  trace: Pick<Artifact, "prompt" | "providerId" | "model" | "content">;
}

/**
 * `onText` is what `sendAsking` returned: nobody waits for a model without a sign of life. Without a `model` the
 * one in use answers.
 */
export type ModelCall = Pick<LlmOptions, "json" | "model" | "signal" | "temperature"> &
  Required<Pick<LlmOptions, "onText">>;

/** The channel and model that the screens show as the ones in use, with the creator's parameters. */
export function optionsOf(settings: AppSettings): LlmOptions {
  const { temperature, maxTokens } = settings;
  const providerId = defaultChannel(settings)?.id;
  const model = modelInUse(settings);
  return { ...(providerId && { providerId }), ...(model && { model }), temperature, maxTokens };
}

/** One model call of a run, with the channel, model and parameters of the settings. */
export async function callLlm(prompt: PromptPair, options: ModelCall): Promise<ModelAnswer> {
  const inUse = optionsOf(getSettingsSync());
  const model = options.model || inUse.model;
  const answer = await llmComplete(
    [
      { role: "system", content: prompt.system },
      { role: "user", content: prompt.user },
    ],
    { ...inUse, ...options, model },
  ).then(
    ({ text, ...end }) => ({ text, cutOffNote: noteOn(end), isRefused: false }),
    (error) => {
      if (!(error instanceof ReplyEnded && error.begun.trim())) throw error;
      return { text: error.begun, cutOffNote: error.message, isRefused: true };
    },
  );
  const refusal = spokenRefusal(answer.text);
  if (refusal) throw new BusinessException(refusal);
  return {
    ...answer,
    trace: {
      prompt: promptDigest(prompt),
      providerId: inUse.providerId ?? "(active)",
      model: model ?? "(active)",
      content: answer.text,
    },
  };
}

/** What a run tells beside its message when the model's text lacks its end. */
export function shortfallOf({ cutOffNote, isRefused }: ModelAnswer): string {
  return isRefused ? `没有写完：${cutOffNote}` : cutOffNote;
}

function noteOn({ isCutOff, isDropped, isServersLimit }: Omit<LlmReply, "text">): string {
  if (!isCutOff) return "";
  if (isDropped) return DROPPED;
  return isServersLimit ? SERVERS_LIMIT : MODEL_FAILURES.cutOff.sentence;
}
