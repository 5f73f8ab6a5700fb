import type { Readable, Writable } from "node:stream";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/** One conversation with the engine: with the whole of it, or with one page. */
export interface DevtoolsSession {
  /** A failure may be ignored: it is no unhandled rejection. */
  send<M extends keyof Commands>(
    method: M,
    params?: Commands[M]["paramsType"][0],
  ): Promise<Commands[M]["returnType"]>;
  on<E extends keyof Events>(event: E, listener: (payload: Events[E][0]) => void): void;
}

export interface Devtools extends DevtoolsSession {
  session(id: string): DevtoolsSession;
  /** The engine has ended, and its last word has been heard. */
  closed: Promise<void>;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

interface PendingCommand {
  resolve(result: never): void;
  reject(error: Error): void;
}

/** Speaks the DevTools protocol over a pair of pipes: JSON texts, each ended by a NUL. */
export function connectDevtools(toEngine: Writable, fromEngine: Readable): Devtools {
  const pending = new Map<number, PendingCommand>();
  const listeners = new Map<string, ((payload: never) => void)[]>();
  let lastId = 0;
  let isOpen = true;

  function session(sessionId = ""): DevtoolsSession {
    return {
      send(method, params) {
        const answer = new Promise<never>((resolve, reject) => {
          if (!isOpen) throw new Error("the engine is gone");
          lastId += 1;
          pending.set(lastId, { resolve, reject });
          const message = { id: lastId, method, params, sessionId: sessionId || undefined };
          toEngine.write(`${JSON.stringify(message)}\0`);
        });
        answer.catch(() => {});
        return answer;
      },
      on(event, listener) {
        const key = `${sessionId} ${event}`;
        listeners.set(key, [...(listeners.get(key) ?? []), listener]);
      },
    };
  }

  function receive({ id, sessionId = "", method, params, result, error }: Message) {
    if (id === undefined) {
      for (const listener of listeners.get(`${sessionId} ${method}`) ?? []) {
        try {
          listener(params as never);
        } catch (error) {
          console.error(`[engine] ${method}`, error);
        }
      }
      return;
    }
    const command = pending.get(id);
    pending.delete(id);
    if (error) command?.reject(new Error(error.message));
    else command?.resolve(result as never);
  }

  let unfinished: Buffer[] = [];
  fromEngine.on("data", (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const text = Buffer.concat([...unfinished, chunk.subarray(start, end)]).toString("utf8");
      unfinished = [];
      start = end + 1;
      receive(JSON.parse(text));
    }
    if (start < chunk.length) unfinished.push(chunk.subarray(start));
  });

  // Writing to an engine that has just died is no news: its pipe's end tells.
  toEngine.on("error", () => {});
  fromEngine.on("error", () => {});
  const closed = new Promise<void>((resolve) => {
    fromEngine.on("close", () => {
      isOpen = false;
      for (const command of pending.values()) command.reject(new Error("the engine is gone"));
      pending.clear();
      resolve();
    });
  });

  return { ...session(), session, closed };
}
