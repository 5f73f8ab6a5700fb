import type { Extension, Text } from "@codemirror/state";
import { EditorView } from "@codemirror/view";
import { fromOutside } from "../../../editor/outsideText.ts";
import type { TextSelection } from "../dialogue/passage.ts";

/** More than anybody types at once. */
const LEAST = 20;

interface Pastes {
  doc: Text;
  pastes: readonly TextSelection[];
}

/** By the field's key. */
const known = new Map<string, Pastes>();

/** What came into a field's text at once, in its order; nothing of a text that was put in as a whole. */
export function pastesIn(key: string, text: string): readonly TextSelection[] {
  const { doc, pastes = [] } = known.get(key) ?? {};
  return doc?.toString() === text ? pastes : [];
}

/** Remembers what is pasted into the field, while the program runs. */
export const followPastes = (key: string): Extension =>
  EditorView.updateListener.of(({ docChanged, startState, state, changes, transactions }) => {
    if (!docChanged) return;
    const isFromOutside = transactions.some((transaction) => transaction.annotation(fromOutside));
    const added: TextSelection[] = [];
    changes.iterChanges((_from, _to, start, end) => {
      if (end - start > LEAST) added.push({ start, end });
    });
    const before = known.get(key);
    const kept = (before?.doc === startState.doc ? before.pastes : [])
      // What is typed behind a paste goes on with it.
      .map(({ start, end }) => ({
        start: changes.mapPos(start, 1),
        end: changes.mapPos(end, added.length > 0 ? -1 : 1),
      }))
      .filter(({ start, end }) => start < end);
    const pastes = [...kept, ...added].toSorted((a, b) => a.start - b.start);
    known.set(key, { doc: state.doc, pastes: isFromOutside ? [] : pastes });
  });
