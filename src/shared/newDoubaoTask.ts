import type { DoubaoConfig, DoubaoVideoTask } from "./types/doubao.ts";

/** Until the creator changes it. */
export const DEFAULT_DOUBAO_CONFIG: DoubaoConfig = {
  mode: "web-handoff",
  model: "Seedance 2.0 Fast",
  ratio: "16:9",
  durationSec: 10,
};

/** A task that nobody has begun, without its prompt. */
export function newDoubaoTask(
  id: string,
  { model, ratio, durationSec }: DoubaoConfig,
): DoubaoVideoTask {
  const createdAt = new Date().toISOString();
  return {
    id,
    prompt: "",
    model,
    ratio,
    durationSec,
    channel: "doubao-free",
    status: "pending",
    createdAt,
    updatedAt: createdAt,
  };
}
