import { readFileSync } from "node:fs";
import { RECEIVE, SEND, type ToCore, type ToPage } from "../../../bridge/messages.ts";
import { pieceJoiner, piecesOf } from "../../../bridge/pieces.ts";
import { coreCanvas } from "../../../bridge/sentCanvas.ts";
import { coreEnd } from "../../../bridge/sentTexts.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type { WindowHost } from "../../base/platform.ts";
import { waitAtMost } from "../../base/waitAtMost.ts";
import type { Page } from "./page.ts";

const MOST_ARGUMENTS = 10;
/** The page is gone by then: its last calls are saves, which take moments, or long runs. */
const LAST_CALLS_PATIENCE_MS = 1500;

export interface Bridge {
  /** Every document that the page opens from then on has the object. */
  ready: Promise<unknown>;
  send(message: ToPage): void;
  /** Settles when the calls that came in so far are done, but for those that take long. */
  lastCallsDone(): Promise<void>;
}

/** A document of our own origin, which may call. */
interface Caller {
  /** The engine's short ids begin anew with each of its processes; this one never comes again. */
  uniqueContextId: string;
  end: ReturnType<typeof coreEnd>;
  canvas: ReturnType<typeof coreCanvas>;
  join: ReturnType<typeof pieceJoiner>;
}

function argumentsOf({ args }: ToCore): unknown[] {
  const positions = Object.keys(args).map(Number);
  const length = Math.min(Math.max(-1, ...positions) + 1, MOST_ARGUMENTS);
  return Array.from({ length }, (_, position) => args[position]);
}

/** Gives every document of our own origin the object `api`, and answers its calls. */
export function openBridge(page: Page, origin: string, host: Promise<WindowHost>): Bridge {
  const callers = new Map<number, Caller>();
  const calls = new Set<Promise<void>>();

  page.on("Runtime.executionContextCreated", ({ context }) => {
    const { frameId, isDefault } = context.auxData as { frameId: string; isDefault: boolean };
    if (isDefault && frameId === page.id && context.origin === origin)
      callers.set(context.id, {
        uniqueContextId: context.uniqueId,
        end: coreEnd(),
        canvas: coreCanvas(),
        join: pieceJoiner(),
      });
  });
  page.on("Runtime.executionContextDestroyed", ({ executionContextId }) => {
    callers.delete(executionContextId);
  });
  // A reload or a crash tells of no single context.
  page.on("Runtime.executionContextsCleared", () => callers.clear());
  page.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
    const caller = callers.get(executionContextId);
    if (name !== SEND || !caller) return;
    const json = caller.join(payload);
    if (!json) return;
    const call = answer(json, caller);
    calls.add(call);
    call.finally(() => calls.delete(call));
  });

  async function answer(json: string, caller: Caller): Promise<void> {
    let call: ToCore | undefined;
    try {
      call = caller.canvas.unpack(caller.end.read(json) as ToCore);
      const value = await (await host).invoke(call.operation, argumentsOf(call));
      deliver({ id: call.id, value }, caller);
    } catch (error) {
      const { id, operation } = call ?? (JSON.parse(json) as ToCore);
      const sentence = messageOf(error);
      // A user's sentence is Chinese; anything else is a fault of ours.
      if (!/\p{Script=Han}/u.test(sentence)) console.error(`[bridge] ${operation}`, error);
      deliver({ id, error: sentence }, caller);
    }
  }

  function deliver(message: ToPage, caller: Caller) {
    if (![...callers.values()].includes(caller)) return;
    const { uniqueContextId } = caller;
    for (const piece of piecesOf(caller.end.write(message))) {
      // Not as an argument of a call: the engine takes several times as long over those.
      page.send("Runtime.evaluate", {
        expression: `${RECEIVE}(${JSON.stringify(piece)})`,
        uniqueContextId,
        silent: true,
      });
    }
  }

  const source = readFileSync(new URL("./bridge.js", import.meta.url), "utf8");

  return {
    ready: Promise.all([
      page.send("Runtime.enable"),
      page.send("Runtime.addBinding", { name: SEND }),
      page.send("Page.addScriptToEvaluateOnNewDocument", { source }),
    ]),
    send(message) {
      for (const caller of callers.values()) deliver(message, caller);
    },
    lastCallsDone: () => waitAtMost(LAST_CALLS_PATIENCE_MS, Promise.all(calls)),
  };
}
