import type { OperationFunction, OperationName } from "../shared/contract.ts";
import { registerAgentIpc } from "./agent/agentIpc.ts";
import { createWindow, getMainWindow, registerAppIpc } from "./app.ts";
import { invokeHandler } from "./handlers.ts";
import { setPlatform } from "./platform/current.ts";
import type { Platform } from "./platform/platform.ts";
import { onPush, type PushListener } from "./push.ts";
import { beginRun } from "./runState.ts";
import { registerModelsIpc } from "./services/models/modelCatalog.ts";
import { registerStylesIpc } from "./services/styles.ts";
import { registerUpdatesIpc } from "./services/updates.ts";
import { registerSettingsIpc } from "./settingsIpc.ts";
import { flushAllStores } from "./shutdown.ts";
import { waitAtMost } from "./waitAtMost.ts";

const WINDOW_CLOSE_PATIENCE_MS = 5000;

export interface Core {
  invoke<Name extends OperationName>(
    operation: Name,
    ...args: Parameters<OperationFunction<Name>>
  ): Promise<Awaited<ReturnType<OperationFunction<Name>>>>;
  /** Hears every push event; returns how to stop. */
  onPush(listener: PushListener): () => void;
  /** Closes the window and writes the stores. */
  quit(): Promise<void>;
  /** Resolves once a quit is through, whoever began it: the process may end. */
  ended: Promise<void>;
}

/** Runs the core on a desktop: every operation is answered before the window opens. */
export async function startCore(platform: Platform): Promise<Core> {
  beginRun();
  setPlatform(platform);
  registerAppIpc();
  registerSettingsIpc();
  registerModelsIpc();
  registerUpdatesIpc();
  registerStylesIpc();
  registerAgentIpc();

  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  let quitting: Promise<void> | undefined;
  const quit = () => {
    quitting ??= closeWindow().then(flushAllStores).then(end);
    return quitting;
  };
  await createWindow(quit);
  return {
    invoke: (operation, ...args) => invokeHandler(operation, args) as never,
    onPush,
    quit,
    ended,
  };
}

/** The page's last changes arrive while it closes; a window that hangs isn't waited for. */
async function closeWindow(): Promise<void> {
  await waitAtMost(WINDOW_CLOSE_PATIENCE_MS, getMainWindow()?.close()).catch(() => {});
}
