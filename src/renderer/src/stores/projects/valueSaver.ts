import { messageOf } from "../../../../shared/messageOf.ts";
import { LONGEST_WAIT_MS, saveTimer } from "./saveTimer.ts";

export interface SaveState {
  /** From a change until its value is stored, so also after a failed save. */
  unsaved: boolean;
  /** Something changed since the last save was sent, failed or not. */
  changed: boolean;
  saving: boolean;
  /** Milliseconds since the epoch; null before the first save and after a failed one. */
  savedAt: number | null;
  /** Why the last save failed, until one succeeds. */
  failure: string | null;
}

export interface ValueSaver<V> {
  change(value: () => V, delayMs?: number): void;
  unsaved(): V | undefined;
  flush(): Promise<boolean>;
  hold(isHeld: boolean): void;
  /** Nothing is sent any more. */
  end(): void;
}

/** Saves the newest of many values, one at a time. A failed one is tried again. */
export function valueSaver<V>(
  store: (value: V) => Promise<void>,
  show: (state: Partial<SaveState>) => void,
  tellFailure: (message: string) => void,
): ValueSaver<V> {
  /** The newest value, until it is sent. */
  let next: (() => V) | null = null;
  /** `next` is only what couldn't be saved. */
  let isOld = false;
  /** The save that was sent last, until its answer. */
  let sent: { value: V } | null = null;
  let isStored = Promise.resolve(true);
  let delay = 0;
  let isHeld = false;
  let isDue = false;
  let isFailureTold = false;
  const timer = saveTimer(() => {
    if (sent) isDue = true;
    else send();
  });

  function wait(): void {
    isDue = false;
    timer.start(isHeld ? LONGEST_WAIT_MS : delay);
  }

  function send(): Promise<boolean> {
    if (!next) return isStored;
    const save = { value: next() };
    next = null;
    sent = save;
    isDue = false;
    timer.stop();
    show({ saving: true, changed: false });
    isStored = store(save.value).then(
      () => settle(save, null),
      (error) => settle(save, messageOf(error)),
    );
    return isStored;
  }

  function settle(save: { value: V }, failure: string | null): boolean {
    const isStored = failure === null;
    // Otherwise a later save holds this value's changes too, and tells.
    if (save !== sent) return isStored;
    sent = null;
    if (!isStored && !next) {
      next = () => save.value;
      isOld = true;
      timer.start(LONGEST_WAIT_MS);
    }
    show({
      unsaved: next !== null,
      saving: false,
      savedAt: isStored ? Date.now() : null,
      failure,
    });
    if (!isStored && !isFailureTold) tellFailure(failure);
    isFailureTold = !isStored;
    if (isDue) send();
    return isStored;
  }

  return {
    change(value, delayMs) {
      if (delayMs === undefined && !next) return;
      const isFirst = !next || isOld;
      next = value;
      isOld = false;
      // Subscribers hear of the first of many changes only.
      if (isFirst) show({ unsaved: true, changed: true });
      if (delayMs === undefined) return;
      delay = delayMs;
      wait();
    },
    unsaved: () => (next ? next() : sent?.value),
    flush() {
      isFailureTold = false;
      return send();
    },
    hold(held) {
      isHeld = held;
      if (next) wait();
    },
    end() {
      timer.stop();
      next = null;
      sent = null;
      isStored = Promise.resolve(true);
    },
  };
}
