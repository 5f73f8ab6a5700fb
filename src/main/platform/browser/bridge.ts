import { readFileSync } from "node:fs";
import { RECEIVE, SEND, type ToCore, type ToPage } from "../../../bridge/messages.ts";
import { textSender } from "../../../bridge/sentTexts.ts";
import type { WindowHost } from "../platform.ts";
import type { Page } from "./page.ts";

/** The page is gone by then: its last calls are saves, which take moments, or long runs. */
const LAST_CALLS_PATIENCE_MS = 1500;

export interface Bridge {
  /** Every document that the page opens from then on has the object. */
  ready: Promise<unknown>;
  send(message: ToPage): void;
  /** Settles when the calls that came in so far are done, but for those that take long. */
  lastCallsDone(): Promise<void>;
}

/** Gives every document of our own origin the object `api`, and answers its calls. */
export function openBridge(page: Page, origin: string, host: Promise<WindowHost>): Bridge {
  /** Documents that may call; the newest is the one on the screen. */
  const contexts = new Map<number, ReturnType<typeof textSender>>();
  const calls = new Set<Promise<void>>();

  page.on("Runtime.executionContextCreated", ({ context }) => {
    const { frameId, isDefault } = context.auxData as { frameId: string; isDefault: boolean };
    if (isDefault && frameId === page.id && context.origin === origin)
      contexts.set(context.id, textSender());
  });
  page.on("Runtime.executionContextDestroyed", ({ executionContextId }) => {
    contexts.delete(executionContextId);
  });
  page.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
    if (name !== SEND || !contexts.has(executionContextId)) return;
    const call = answer(JSON.parse(payload), executionContextId);
    calls.add(call);
    call.finally(() => calls.delete(call));
  });

  async function answer({ id, operation, args }: ToCore, context: number): Promise<void> {
    const positions = Object.keys(args).map(Number);
    const given = Array.from({ length: Math.max(-1, ...positions) + 1 }, (_, i) => args[i]);
    try {
      const value = await (await host).invoke(operation, given);
      deliver({ id, value }, context);
    } catch (error) {
      const sentence = error instanceof Error ? error.message : String(error);
      // A user's sentence is Chinese; anything else is a fault of ours.
      if (!/\p{Script=Han}/u.test(sentence)) console.error(`[bridge] ${operation}`, error);
      deliver({ id, error: sentence }, context);
    }
  }

  function deliver(message: ToPage, context: number) {
    const toJson = contexts.get(context);
    if (!toJson) return;
    // Not as an argument of a call: the engine takes several times as long over those.
    page.send("Runtime.evaluate", {
      expression: `${RECEIVE}(${JSON.stringify(toJson(message))})`,
      contextId: context,
      silent: true,
    });
  }

  const source = readFileSync(new URL("./bridge.js", import.meta.url), "utf8");

  return {
    ready: Promise.all([
      page.send("Runtime.enable"),
      page.send("Runtime.addBinding", { name: SEND }),
      page.send("Page.addScriptToEvaluateOnNewDocument", { source }),
    ]),
    send(message) {
      for (const context of contexts.keys()) deliver(message, context);
    },
    async lastCallsDone() {
      let patience: NodeJS.Timeout | undefined;
      const takesLong = new Promise<void>((resolve) => {
        patience = setTimeout(resolve, LAST_CALLS_PATIENCE_MS);
      });
      await Promise.race([Promise.all(calls), takesLong]);
      clearTimeout(patience);
    },
  };
}
