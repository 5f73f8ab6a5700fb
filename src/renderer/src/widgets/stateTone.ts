import type { CanvasMediaStatus } from "../../../shared/types/canvas.ts";
import type { DoubaoTaskStatus } from "../../../shared/types/doubao.ts";
import type { PipelineStage } from "../../../shared/types/pipeline.ts";
import type { SessionStatus } from "../../../shared/types/session.ts";
import type { Tone } from "./tone.ts";

type State = PipelineStage | SessionStatus | DoubaoTaskStatus | CanvasMediaStatus | "incomplete";

/** How something stands that is being made, in the same colour on every page: what moves is gold. */
export const STATE_TONE: Record<State, Tone> = {
  idle: "neutral",
  pending: "neutral",
  queued: "secondary",
  planning: "gold",
  thinking: "gold",
  running: "gold",
  generating: "gold",
  streaming: "gold",
  reviewing: "gold",
  done: "success",
  incomplete: "danger",
  error: "danger",
};
