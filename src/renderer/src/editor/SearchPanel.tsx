import {
  closeSearchPanel,
  findNext,
  findPrevious,
  getSearchQuery,
  replaceAll,
  replaceNext,
  SearchQuery,
  setSearchQuery,
} from "@codemirror/search";
import { type Command, runScopeHandlers } from "@codemirror/view";
import { ArrowDown, ArrowUp, X } from "lucide-react";
import { type KeyboardEvent, useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { TextField } from "../widgets/TextField.tsx";
import styles from "./SearchPanel.module.css";
import { findMatches, MATCHES_COUNTED, type OpenSearch } from "./search.ts";

export function SearchPanel({ view, state }: OpenSearch) {
  const field = useRef<HTMLInputElement>(null);
  const { search, replace } = getSearchQuery(state);
  // Searching a long text takes longer than a key may wait.
  const searched = useDeferredValue(state);
  const { doc, selection } = searched;
  const query = getSearchQuery(searched);
  const matches = useMemo(() => findMatches(doc, query), [doc, query]);
  const current = matches.indexOf(selection.main.from) + 1;
  const isNone = matches.length === 0;
  const missing = !search ? "请先填写要查找的文字" : isNone && "没有找到要替换的文字";
  /** What "全部替换" has just done. */
  const [replaced, setReplaced] = useState({ count: 0, state });

  useEffect(() => field.current?.select(), []);

  function change(fields: { search?: string; replace?: string }) {
    const next = new SearchQuery({ search, replace, literal: true, ...fields });
    view.dispatch({ effects: setSearchQuery.of(next) });
  }

  function replaceEach() {
    const count = findMatches(view.state.doc, getSearchQuery(view.state), Infinity).length;
    if (replaceAll(view)) setReplaced({ count, state: view.state });
  }

  /** Enter also ends an input method's composition. */
  const onEnter = (command: Command) => (event: KeyboardEvent) => {
    if (event.key === "Enter" && !event.nativeEvent.isComposing) command(view);
  };

  return (
    <search
      className={styles.panel}
      onKeyDown={(event) => {
        const isOnButton = event.target instanceof HTMLButtonElement;
        const isDone =
          runScopeHandlers(view, event.nativeEvent, "search-panel") ||
          (isOnButton && runScopeHandlers(view, event.nativeEvent, "search-button"));
        if (isDone) event.preventDefault();
      }}
    >
      <div className={styles.find}>
        <TextField
          ref={field}
          main-field="true"
          value={search}
          placeholder="在本文中查找"
          aria-label="查找"
          onChange={(text) => change({ search: text })}
          onKeyDown={(event) => onEnter(event.shiftKey ? findPrevious : findNext)(event)}
        />
        {search && (
          <span className={styles.count} role="status">
            {replaced.count > 0 && replaced.state === state
              ? `已替换 ${replaced.count} 处`
              : isNone
                ? "没有找到"
                : `${current || "–"} / ${countText(matches.length)}`}
          </span>
        )}
      </div>
      <TextField
        className={styles.replacement}
        value={replace}
        placeholder="替换为"
        aria-label="替换为"
        onChange={(text) => change({ replace: text })}
        onKeyDown={onEnter(replaceNext)}
      />
      <div className={styles.actions}>
        <IconButton
          icon={<ArrowUp />}
          label="上一处"
          disabled={isNone}
          onClick={() => findPrevious(view)}
        />
        <IconButton
          icon={<ArrowDown />}
          label="下一处"
          disabled={isNone}
          onClick={() => findNext(view)}
        />
        <IconButton icon={<X />} label="关闭查找" onClick={() => closeSearchPanel(view)} />
      </div>
      <div className={styles.actions}>
        <Button missing={missing} onClick={() => replaceNext(view)}>
          替换
        </Button>
        <Button missing={missing} onClick={replaceEach}>
          全部替换
        </Button>
      </div>
    </search>
  );
}

function countText(count: number): string {
  return count > MATCHES_COUNTED ? `${MATCHES_COUNTED}+` : `${count}`;
}
