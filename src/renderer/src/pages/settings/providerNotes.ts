import { readStored } from "../../browser/uiStorage.ts";
import { typedForm } from "../../stores/typed/typedForm.ts";
import { forgetStored, writeSafely } from "../../stores/typed/typedStorage.ts";
import type { ChannelForm } from "./channelDialog/channelForm.ts";
import type { ImageForm } from "./image/imageProviders.ts";

/**
 * What the creator noted about a provider, which stays on this machine, and what was typed into a form of
 * one that was closed before it was saved. Only its `texts` come back: a forgotten switch would take
 * effect weeks later, with the next save.
 */
function notesUnder<F extends { apiKey: string; note: string }>(
  prefix: string,
  name: string,
  texts: readonly Exclude<keyof F, "apiKey">[],
) {
  const typed = typedForm<Partial<F>>(name, {});
  const textsOf = (fields: Partial<F>) =>
    Object.fromEntries(
      Object.entries(fields).filter(([field]) => texts.some((text) => text === field)),
    ) as Partial<F>;
  const read = (id: string) => readStored(prefix + id) ?? "";
  return {
    savedAs: typed.savedAs,
    readTyped: (id: string): Partial<F> => ({ note: read(id), ...textsOf(typed.get(id)) }),
    type: (id: string, fields: Partial<F>) => typed.change(textsOf(fields), id),
    dropTyped: (id: string) => typed.clear(id),
    read,
    /** Whether the note is stored; a blank one only removes the old. */
    save(id: string, note: string) {
      const text = note.trim();
      return text ? writeSafely(prefix + id, text) : forgetStored(prefix + id);
    },
    remove(id: string) {
      typed.clear(id);
      forgetStored(prefix + id);
    },
  };
}

export const channelNotes = notesUnder<ChannelForm>("iw.channelNote.", "channelNotes", [
  "label",
  "baseUrl",
  "models",
  "modelInput",
  "note",
]);
export const imageNotes = notesUnder<ImageForm>("iw.imageNote.", "imageNotes", [
  "protocol",
  "name",
  "address",
  "model",
  "note",
]);
