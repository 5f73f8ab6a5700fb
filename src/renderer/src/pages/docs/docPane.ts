/** The tabs of one editor pane, as ids of documents: none twice, one of them active if there is any. */
export interface DocPane {
  tabs: readonly string[];
  activeId: string | null;
}

export const emptyPane: DocPane = { tabs: [], activeId: null };

// Each edit answers the very pane it was given when nothing changes.

export function openDocInPane(pane: DocPane, id: string): DocPane {
  if (pane.activeId === id) return pane;
  return { tabs: pane.tabs.includes(id) ? pane.tabs : [...pane.tabs, id], activeId: id };
}

/** The active tab hands over to its right neighbour, the last one to its left. */
export function closeDocInPane(pane: DocPane, id: string): DocPane {
  const place = pane.tabs.indexOf(id);
  if (place < 0) return pane;
  const tabs = pane.tabs.filter((tab) => tab !== id);
  const neighbour = tabs[place] ?? tabs.at(-1) ?? null;
  return { tabs, activeId: pane.activeId === id ? neighbour : pane.activeId };
}

/** Closes the tabs of documents that are gone; the active one among them hands over to the first. */
export function reconcilePane(pane: DocPane, ids: ReadonlySet<string>): DocPane {
  const tabs = pane.tabs.filter((id) => ids.has(id));
  if (tabs.length === pane.tabs.length) return pane;
  const isActiveLeft = pane.activeId !== null && ids.has(pane.activeId);
  return { tabs, activeId: isActiveLeft ? pane.activeId : (tabs[0] ?? null) };
}
