import type { PushEvent } from "../shared/contract.ts";
import type { SentCanvas } from "./sentCanvas.ts";

/** The engine's name for the function that takes a `ToCore` as JSON, piece by piece. */
export const SEND = "inkwrenSend";

/** The page's name for the function that takes a `ToPage` as JSON, piece by piece. */
export const RECEIVE = "inkwrenReceive";

export interface ToCore {
  id: number;
  operation: string;
  /** Arguments by position: one that was absent stays absent, which a list can't say in JSON. */
  args: Record<number, unknown>;
  /** What the canvas in them lacks. */
  canvas?: SentCanvas;
}

export type ToPage =
  { id: number; value?: unknown; error?: string } | { event: PushEvent; payload?: unknown };
