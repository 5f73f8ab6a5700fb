// Stands in for the bridge client in tests:
//   vi.mock("./bridge.ts", () => import("./scriptedApi.ts"));
import type {
  BridgeApi,
  OperationFunction,
  OperationName,
  PushEvent,
  PushEvents,
} from "../../../shared/contract.ts";

type Answers = {
  [Name in OperationName]?: (
    ...args: Parameters<OperationFunction<Name>>
  ) => ReturnType<OperationFunction<Name>> | Promise<ReturnType<OperationFunction<Name>>>;
};

let answers: Answers = {};
const subscriptions = new Map<PushEvent, Set<(payload: never) => void>>();

/** What the core was asked since it was last scripted: the operation, then its arguments. */
export const calls: unknown[][] = [];

/** Sets what the core answers from now on. Every other operation fails. */
export function script(next: Answers): void {
  answers = next;
  calls.length = 0;
}

export function push<E extends PushEvent>(event: E, payload: PushEvents[E]): void {
  for (const callback of subscriptions.get(event) ?? []) callback(payload as never);
}

/** An answer that the test gives later. */
export function later<T>() {
  let give: (value: T) => void = () => {};
  const promise = new Promise<T>((resolve) => {
    give = resolve;
  });
  return { promise, give };
}

async function answer(name: string, args: unknown[]): Promise<unknown> {
  // Beside most of what is typed; only tests that are about it script it.
  if (name === "typed.keep" && !answers[name]) return;
  calls.push([name, ...args]);
  const scripted = answers[name as OperationName] as ((...args: unknown[]) => unknown) | undefined;
  if (!scripted) throw new Error(`${name} isn't scripted`);
  return scripted(...args);
}

function subscribe(event: PushEvent, callback: (payload: never) => void): () => void {
  const callbacks = subscriptions.get(event) ?? new Set();
  subscriptions.set(event, callbacks.add(callback));
  return () => callbacks.delete(callback);
}

/** An object whose every member is made from its name. */
function membersBy(make: (name: string) => unknown): object {
  return new Proxy({}, { get: (_, name) => make(String(name)) });
}

export const hasDesktopBridge = true;
export const pictureAt = (address: string) => address;

export const api = membersBy((namespace) =>
  membersBy((name) =>
    namespace === "on"
      ? (callback: (payload: never) => void) => subscribe(name as PushEvent, callback)
      : (...args: unknown[]) => answer(`${namespace}.${name}`, args),
  ),
) as BridgeApi;
