import type { DoubaoConfig } from "../../../../../shared/types/doubao.ts";
import { DOUBAO_MODEL_PRESETS } from "../../../stores/doubao/modelPresets.ts";
import { CUSTOM_MODEL } from "./videoChoices.ts";

/** What the creator has chosen since the panel opened; the stored defaults stand behind it. */
export interface DoubaoChoices {
  /** A preset or `CUSTOM_MODEL`. */
  model?: string;
  customModel?: string;
  ratio?: string;
  durationSec?: number;
  /** Empty for the accounts in turn. */
  accountId?: string;
}

export interface DoubaoParameters {
  /** A preset or `CUSTOM_MODEL`. */
  choice: string;
  customModel: string;
  /** What is asked for; empty while the creator's own name is missing. */
  model: string;
  ratio: string;
  durationSec: number;
}

export function doubaoParameters(
  chosen: DoubaoChoices,
  stored: Partial<DoubaoConfig> | null,
): DoubaoParameters {
  const [firstPreset] = DOUBAO_MODEL_PRESETS;
  const storedModel = stored?.model || firstPreset;
  const isPreset = DOUBAO_MODEL_PRESETS.some((preset) => preset === storedModel);
  const choice = chosen.model ?? (isPreset ? storedModel : CUSTOM_MODEL);
  const customModel = chosen.customModel ?? (isPreset ? "" : storedModel);
  return {
    choice,
    customModel,
    model: choice === CUSTOM_MODEL ? customModel.trim() : choice,
    ratio: chosen.ratio ?? (stored?.ratio || "16:9"),
    durationSec: chosen.durationSec ?? (stored?.durationSec || 10),
  };
}
