import type { PushEvent } from "../shared/contract.ts";

/** The engine's name for the function that takes a `ToCore` as JSON. */
export const SEND = "inkwrenSend";

/** The page's name for the function that takes a `ToPage` as JSON, piece by piece. */
export const RECEIVE = "inkwrenReceive";

export interface ToCore {
  id: number;
  operation: string;
  /** Arguments by position: one that was absent stays absent, which a list can't say in JSON. */
  args: Record<number, unknown>;
}

export type ToPage =
  { id: number; value?: unknown; error?: string } | { event: PushEvent; payload?: unknown };
