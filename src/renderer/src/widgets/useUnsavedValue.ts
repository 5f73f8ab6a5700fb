import { useRef, useState } from "react";

/**
 * For a control that saves at once: it shows what the hand has set until that is saved, then what is
 * saved. `save` answers with a promise that ends with the saving.
 */
export function useUnsavedValue<T>(saved: T, save: (value: T) => unknown): [T, (value: T) => void] {
  const [unsaved, setUnsaved] = useState<{ value: T } | null>(null);
  const lastChange = useRef<object>(null);

  async function change(value: T) {
    const thisChange = { value };
    lastChange.current = thisChange;
    setUnsaved(thisChange);
    try {
      await save(value);
    } finally {
      if (lastChange.current === thisChange) setUnsaved(null);
    }
  }

  return [unsaved ? unsaved.value : saved, (value) => void change(value)];
}
