import {
  type BridgeApi,
  OPERATION_NAMES,
  OPERATIONS,
  PUSH_EVENTS,
  type PushEvent,
} from "../shared/contract.ts";
import type { ToCore, ToPage } from "./messages.ts";

interface PendingCall {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** The object through which the page reaches the core, and where the core's messages go in. */
export function createApi(send: (message: ToCore) => void): {
  api: BridgeApi;
  receive(message: ToPage): void;
} {
  const calls = new Map<number, PendingCall>();
  const subscriptions = new Map<PushEvent, Set<{ callback(payload: unknown): void }>>();
  let lastId = 0;

  function call(operation: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      lastId += 1;
      send({ id: lastId, operation, args: { ...args } });
      calls.set(lastId, { resolve, reject });
    });
  }

  const members: Record<string, Record<string, unknown>> = { on: {} };
  for (const operation of OPERATION_NAMES) {
    const [namespace, name] = operation.split(".") as [keyof typeof OPERATIONS, never];
    const { argCount, emptyRecord } = OPERATIONS[namespace][name] as {
      argCount: number;
      emptyRecord: boolean;
    };
    members[namespace] ??= {};
    members[namespace][name] = (...given: unknown[]) => {
      const args = given.slice(0, argCount);
      if (emptyRecord) args[0] ??= {};
      return call(operation, args);
    };
  }
  for (const event of PUSH_EVENTS) {
    const live: Set<{ callback(payload: unknown): void }> = new Set();
    subscriptions.set(event, live);
    (members.on as Record<string, unknown>)[event] = (callback: (payload: unknown) => void) => {
      const subscription = { callback };
      live.add(subscription);
      return () => {
        live.delete(subscription);
      };
    };
  }

  function push(event: PushEvent, payload: unknown) {
    for (const { callback } of [...(subscriptions.get(event) ?? [])]) {
      try {
        callback(payload);
      } catch (error) {
        reportError(error);
      }
    }
  }

  return {
    api: members as unknown as BridgeApi,
    receive(message) {
      if ("event" in message) return push(message.event, message.payload);
      const pending = calls.get(message.id);
      calls.delete(message.id);
      if (message.error === undefined) pending?.resolve(message.value);
      else pending?.reject(new Error(message.error));
    },
  };
}
