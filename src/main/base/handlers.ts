import {
  type Handlers,
  type Namespace,
  OPERATION_NAMES,
  type OperationName,
} from "../../shared/contract.ts";
import { runState } from "./runState.ts";

type Handler = (...args: unknown[]) => unknown;

const state = runState(() => ({
  handlers: new Map<string, Handler>(),
  allInstalled: Promise.resolve(),
}));

/** Installs the core's answers to operations of one namespace. */
export function handle<N extends Namespace>(namespace: N, handlers: Partial<Handlers<N>>): void {
  for (const [name, handler] of Object.entries(handlers)) {
    const operation = `${namespace}.${name}`;
    if (state().handlers.has(operation)) throw new Error(`${operation} is installed twice`);
    state().handlers.set(operation, handler as Handler);
  }
}

/** Calls that have no handler yet wait for the work that installs the rest. */
export function installRest(work: Promise<void>): void {
  state().allInstalled = work;
}

export async function invokeHandler(operation: string, args: unknown[]): Promise<unknown> {
  const { handlers, allInstalled } = state();
  if (!handlers.has(operation)) await allInstalled;
  const handler = handlers.get(operation);
  if (!handler) throw new Error("这项功能还没有开放，请等待后续版本。");
  return handler(...args);
}

/** Operations of the contract that no service answers yet. */
export function unansweredOperations(): OperationName[] {
  return OPERATION_NAMES.filter((name) => !state().handlers.has(name));
}
