import { historyKeymap } from "@codemirror/commands";
import {
  closeSearchPanel,
  findNext,
  findPrevious,
  openSearchPanel,
  type SearchQuery,
  search,
} from "@codemirror/search";
import { EditorState, type Extension, type Text } from "@codemirror/state";
import { type EditorView, keymap } from "@codemirror/view";

/** The open search panel: where it is drawn and what it is about. */
export interface OpenSearch {
  view: EditorView;
  place: HTMLElement;
  state: EditorState;
}

/** What a screen reader is told. */
const PHRASES = {
  "current match": "当前结果",
  "on line": "行",
  "replaced match on line $": "已替换第 $ 行的一处",
  "replaced $ matches": "已替换 $ 处",
  "Selection deleted": "已删除所选文字",
};

const scope = "editor search-panel";

/** Search within the text; `onChange` draws the panel, null when it closes. */
export function textSearch(onChange: (search: OpenSearch | null) => void): Extension {
  return [
    EditorState.phrases.of(PHRASES),
    search({
      createPanel(view) {
        const place = document.createElement("div");
        return {
          dom: place,
          top: true,
          mount: () => onChange({ view, place, state: view.state }),
          update: ({ state }) => onChange({ view, place, state }),
          destroy: () => onChange(null),
        };
      },
    }),
    keymap.of([
      { key: "Mod-f", run: openSearchPanel, scope },
      { key: "F3", run: findNext, shift: findPrevious, scope, preventDefault: true },
      { key: "Mod-g", run: findNext, shift: findPrevious, scope, preventDefault: true },
      { key: "Escape", run: closeSearchPanel, scope },
      // The panel's fields take back what was typed in them, its buttons what they did to the text.
      ...historyKeymap.map((binding) => ({ ...binding, scope: "search-button" })),
    ]),
  ];
}

export const MATCHES_COUNTED = 999;

/** Where the matches begin; one more than `most` when there are more. */
export function findMatches(doc: Text, query: SearchQuery, most = MATCHES_COUNTED): number[] {
  const places: number[] = [];
  if (!query.valid) return places;
  const cursor = query.getCursor(doc);
  for (let match = cursor.next(); !match.done; match = cursor.next()) {
    places.push(match.value.from);
    if (places.length > most) break;
  }
  return places;
}
