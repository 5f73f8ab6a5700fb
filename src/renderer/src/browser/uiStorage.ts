/**
 * Storage of the engine. Where it refuses, the UI works on without: reading gives nothing, and
 * writing or removing answers false.
 */
function uiStorage(open: () => Storage) {
  const attempt = (change: () => void) => {
    try {
      change();
      return true;
    } catch {
      // Only a preference is lost, unless the caller thinks otherwise.
      return false;
    }
  };
  return {
    read(key: string): string | null {
      try {
        return open().getItem(key);
      } catch {
        return null;
      }
    },
    write: (key: string, value: string) => attempt(() => open().setItem(key, value)),
    remove: (key: string) => attempt(() => open().removeItem(key)),
  };
}

/** Lasts across starts. */
export const {
  read: readStored,
  write: writeStored,
  remove: removeStored,
} = uiStorage(() => localStorage);

/** Null for what is missing or isn't JSON. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) || "null");
  } catch {
    // A value that nobody can read is replaced by the next save.
    return null;
  }
}

/** Lasts as long as the window. */
export const {
  read: readSession,
  write: writeSession,
  remove: removeSession,
} = uiStorage(() => sessionStorage);
