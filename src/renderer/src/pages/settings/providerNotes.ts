import { readStored } from "../../browser/uiStorage.ts";
import { forgetStored, keepStored } from "../../stores/typed/keptStorage.ts";
import { typedForm } from "../../stores/typed/typedForm.ts";

/** What the creator noted about a provider. It stays on this machine. */
function notesUnder(prefix: string, name: string) {
  const typed = typedForm<{ note?: string }>(name, {});
  return {
    keptAs: typed.keptAs,
    /** In the form of a provider, also one that was closed before it was saved. */
    readTyped: (id: string) => typed.get(id).note ?? readStored(prefix + id) ?? "",
    type: (id: string, note: string) => typed.change({ note }, id),
    dropTyped: (id: string) => typed.clear(id),
    read: (id: string) => readStored(prefix + id) ?? "",
    /** Whether the note is kept; a blank one only removes the old. */
    save(id: string, note: string) {
      const text = note.trim();
      return text ? keepStored(prefix + id, text) : forgetStored(prefix + id);
    },
    remove: (id: string) => forgetStored(prefix + id),
  };
}

export const channelNotes = notesUnder("iw.channelNote.", "channelNotes");
export const imageNotes = notesUnder("iw.imageNote.", "imageNotes");
