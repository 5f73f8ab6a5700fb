import type { OperationFunction, OperationName } from "../shared/contract.ts";
import { invokeHandler } from "./handlers.ts";
import { setPlatform } from "./platform/current.ts";
import type { Platform } from "./platform/platform.ts";
import { onPush, type PushListener } from "./push.ts";
import { beginRun } from "./runState.ts";

export interface Core {
  invoke<Name extends OperationName>(
    operation: Name,
    ...args: Parameters<OperationFunction<Name>>
  ): Promise<Awaited<ReturnType<OperationFunction<Name>>>>;
  /** Hears every push event; returns how to stop. */
  onPush(listener: PushListener): () => void;
  quit(): Promise<void>;
}

/** Runs the core on a desktop: every operation is answered before the window opens. */
export async function startCore(platform: Platform): Promise<Core> {
  beginRun();
  setPlatform(platform);
  return {
    invoke: (operation, ...args) => invokeHandler(operation, args) as never,
    onPush,
    quit: async () => {},
  };
}
