/*
 * Hands each event to the listeners registered at that moment; `onPush` returns the function that
 * takes its listener out again.
 */
import type { PushEvent, PushEvents } from "../../shared/contract.ts";
import { runState } from "./runState.ts";

export type PushListener = <E extends PushEvent>(event: E, payload: PushEvents[E]) => void;

const state = runState(() => ({ listeners: new Set<PushListener>() }));

export function onPush(listener: PushListener): () => void {
  state().listeners.add(listener);
  return () => state().listeners.delete(listener);
}

/** Tells every open window. Nothing waits for a window that opens later. */
export function pushToRenderer<E extends PushEvent>(event: E, payload: PushEvents[E]): void {
  // Goes over a copy, so a listener may register or remove others during the push without changing
  // who gets this event.
  for (const listener of [...state().listeners]) listener(event, payload);
}
