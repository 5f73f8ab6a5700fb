/** The models that the Doubao page is known to offer; the first one is the channel's own default. */
export const DOUBAO_MODEL_PRESETS = [
  "Seedance 2.0 Fast",
  "Seedance 2.0 Pro",
  "MiniMax H3",
] as const;
