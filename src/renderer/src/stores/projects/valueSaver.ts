import { messageOf } from "../../../../shared/messageOf.ts";
import { WRITE_DELAY_MS } from "../typed/saveTyped.ts";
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
  /** While it is paused only the longest wait ends in a save. */
  pause(isPaused: boolean): void;
  /** Nothing is sent any more. */
  end(): void;
}

/** Where what was typed lies between two saves: a crash loses none of it. */
export interface TypedPlace<V> {
  write(value: V): void;
  /** It is stored now, or given up. */
  forget(value: V): void;
}

/** Saves the newest of many values, one at a time. A failed one is tried again. */
export function valueSaver<V>(
  store: (value: V) => Promise<void>,
  show: (state: Partial<SaveState>) => void,
  tellFailure: (message: string) => void,
  place: TypedPlace<V>,
): ValueSaver<V> {
  /** The newest value, until it is sent. */
  let next: (() => V) | null = null;
  /** `next` is only what couldn't be saved. */
  let isOld = false;
  /** The save that was sent last, until its answer. */
  let sent: { value: V } | null = null;
  let isStored = Promise.resolve(true);
  let delay = 0;
  let isPaused = false;
  let isDue = false;
  let isFailureTold = false;
  let writeTimer: ReturnType<typeof setTimeout> | undefined;
  /** What lies there. */
  let typed: { value: V } | null = null;
  const timer = saveTimer(() => {
    if (sent) isDue = true;
    else send();
  });

  const unsaved = () => (next ? next() : sent?.value);

  function writeTyped(): void {
    const value = unsaved();
    if (value === undefined) return;
    typed = { value };
    place.write(value);
  }

  function writeSoon(): void {
    writeTimer ??= setTimeout(() => {
      writeTimer = undefined;
      if (isPaused) writeSoon();
      else writeTyped();
    }, WRITE_DELAY_MS);
  }

  function forgetTyped(): void {
    clearTimeout(writeTimer);
    writeTimer = undefined;
    if (typed) place.forget(typed.value);
    typed = null;
  }

  function wait(): void {
    isDue = false;
    timer.start(isPaused ? LONGEST_WAIT_MS : delay);
  }

  function send(): Promise<boolean> {
    if (!next) return isStored;
    const save = { value: next() };
    next = null;
    sent = save;
    // A window that closes now hears no answer: the next start would find an older text there.
    if (typed && typed.value !== save.value) writeTyped();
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
    // Otherwise a later save has this value's changes too, and tells.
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
    if (isStored && !next) forgetTyped();
    // From now on it counts as typed over what is stored now.
    else if (isStored ? typed : typed?.value !== save.value) writeTyped();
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
      writeSoon();
      // Subscribers hear of the first of many changes only.
      if (isFirst) show({ unsaved: true, changed: true });
      if (delayMs === undefined) return;
      delay = delayMs;
      wait();
    },
    unsaved,
    flush() {
      isFailureTold = false;
      const isDone = send();
      // The core may answer that another program has written the work: a page that has gone by then can't
      // make the change again there.
      if (sent && !typed) writeTyped();
      return isDone;
    },
    pause(paused) {
      isPaused = paused;
      if (next) wait();
    },
    end() {
      timer.stop();
      // What the last save didn't store waits for the next start.
      const last = typed;
      typed = null;
      forgetTyped();
      if (last) void isStored.then((isDone) => isDone && place.forget(last.value));
      next = null;
      sent = null;
      isStored = Promise.resolve(true);
    },
  };
}
