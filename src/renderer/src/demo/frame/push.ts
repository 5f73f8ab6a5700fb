import type { PushEvent, PushEvents } from "../../../../shared/contract.ts";

type Listener<E extends PushEvent> = (payload: PushEvents[E]) => void;

const listeners: { [E in PushEvent]: Set<Listener<E>> } = {
  chatDelta: new Set(),
  chatDone: new Set(),
  pipelineEvent: new Set(),
  skillsChanged: new Set(),
  windowMaximized: new Set(),
  noticesWaiting: new Set(),
  changedElsewhere: new Set(),
};

export function subscribe<E extends PushEvent>(event: E, listener: Listener<E>): () => void {
  const subscribed: Set<Listener<E>> = listeners[event];
  subscribed.add(listener);
  return () => {
    subscribed.delete(listener);
  };
}

/** Every listener has heard it when this returns. */
export function pushTo<E extends PushEvent>(event: E, payload: PushEvents[E]): void {
  const subscribed: Set<Listener<E>> = listeners[event];
  for (const listener of [...subscribed]) listener(payload);
}
