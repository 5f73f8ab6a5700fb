import type { Namespace, OperationFunction, OperationName } from "../shared/contract.ts";
import { registerAgentIpc } from "./agent/agentIpc.ts";
import { registerCanvasIpc } from "./agent/canvas/canvasIpc.ts";
import { setPlatform } from "./base/currentPlatform.ts";
import { installRest, invokeHandler } from "./base/handlers.ts";
import type { Platform } from "./base/platform.ts";
import { onPush, type PushListener } from "./base/push.ts";
import { doLastWork } from "./base/quit.ts";
import { beginRun } from "./base/runState.ts";
import { secretsOpened } from "./base/secrets.ts";
import { waitAtMost } from "./base/waitAtMost.ts";
import { registerAccountIpc } from "./services/account/accountIpc.ts";
import {
  createWindow,
  getMainWindow,
  registerAppIpc,
  registerWindowIpc,
} from "./services/app/appWindow.ts";
import { registerCapcutIpc } from "./services/capcut/capcutIpc.ts";
import { registerDoubaoIpc } from "./services/doubao/doubaoIpc.ts";
import { registerHotnewsIpc } from "./services/hotnews/hotnewsIpc.ts";
import { registerMcpIpc } from "./services/mcp/mcpIpc.ts";
import { registerModelsIpc } from "./services/models/modelCatalog.ts";
import { registerOfficialIpc } from "./services/official/officialIpc.ts";
import { registerProjectsIpc } from "./services/projects/projectsIpc.ts";
import { registerPublishIpc } from "./services/publish/publishIpc.ts";
import { registerSessionsIpc } from "./services/sessions/sessions.ts";
import { registerSettingsIpc } from "./services/settings/settingsIpc.ts";
import { registerSkillsIpc } from "./services/skills/skillsIpc.ts";
import { registerStylesIpc } from "./services/styles/styles.ts";
import { registerTypedIpc } from "./services/typed/typed.ts";
import { registerUpdatesIpc } from "./services/updates/updates.ts";

/**
 * Who answers each namespace at once: here is what creators write. The agent, to which `sessions.chat`
 * belongs, waits for keys by itself, once it has stored what was said.
 */
const WITHOUT_KEYS = {
  app: registerAppIpc,
  window: registerWindowIpc,
  sessions: registerSessionsIpc,
  projects: registerProjectsIpc,
  typed: registerTypedIpc,
  publish: registerPublishIpc,
  pipeline: registerAgentIpc,
};

/** Who answers the others once the key store has: they keep keys, or read the settings, which do. */
const WITH_KEYS: Record<Exclude<Namespace, keyof typeof WITHOUT_KEYS>, () => void> = {
  settings: registerSettingsIpc,
  account: registerAccountIpc,
  skills: registerSkillsIpc,
  models: registerModelsIpc,
  updates: registerUpdatesIpc,
  styles: registerStylesIpc,
  mcp: registerMcpIpc,
  official: registerOfficialIpc,
  doubao: registerDoubaoIpc,
  hotnews: registerHotnewsIpc,
  capcut: registerCapcutIpc,
  canvas: registerCanvasIpc,
};

/** Windows ends a program 5 seconds after its console was closed: the last work has to fit in too. */
const WINDOW_CLOSE_PATIENCE_MS = 3000;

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

/** Runs the core on a desktop. The window doesn't wait for the key store. */
export async function startCore(platform: Platform): Promise<Core> {
  beginRun();
  setPlatform(platform);
  for (const register of Object.values(WITHOUT_KEYS)) register();
  installRest(
    secretsOpened().then(() => {
      for (const register of Object.values(WITH_KEYS)) register();
    }),
  );

  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  let quitting: Promise<void> | undefined;
  const quit = () => {
    quitting ??= closeWindow().then(doLastWork).then(end);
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
  await waitAtMost(WINDOW_CLOSE_PATIENCE_MS, getMainWindow()?.closeUnasked()).catch(() => {});
}
