import { readStored, removeStored, writeStored } from "../../browser/uiStorage.ts";

/** What the creator noted about a provider. It stays on this machine. */
function notesUnder(prefix: string) {
  return {
    read: (id: string) => readStored(prefix + id) ?? "",
    /** Whether the note is kept; a blank one only removes the old. */
    save(id: string, note: string) {
      const text = note.trim();
      return text ? writeStored(prefix + id, text) : removeStored(prefix + id);
    },
    remove: (id: string) => removeStored(prefix + id),
  };
}

export const channelNotes = notesUnder("iw.channelNote.");
export const imageNotes = notesUnder("iw.imageNote.");
