import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { focusPart } from "./useFirstFocus.ts";

interface FocusPlace {
  element: HTMLElement;
  /** What stands behind it and before it. */
  beside: (Element | null)[];
}

/** What has the focus, then everything around it from the inside out. */
export type FocusPath = FocusPlace[];

export function focusPath(): FocusPath {
  const path: FocusPath = [];
  let element = document.activeElement as HTMLElement | null;
  for (; element; element = element.parentElement) {
    path.push({ element, beside: [element.nextElementSibling, element.previousElementSibling] });
  }
  return path;
}

/** When what holds the focus goes with the calling component, the focus goes back to where it was. */
export function useFocusReturn(): void {
  const [opener] = useState(focusPath);
  useEffect(() => () => returnFocus(opener), [opener]);
}

/** The same for what nobody has opened: the focus goes on to what stands beside it. */
export function useFocusBeside(): void {
  const last = useRef<FocusPath>([]);
  useLayoutEffect(
    () => () => {
      last.current = focusPath();
    },
    [],
  );
  useEffect(() => () => returnFocus(last.current), []);
}

export function returnFocus(path: FocusPath): void {
  if (document.activeElement !== document.body) return;
  const place = path.findIndex(
    ({ element }) => element.isConnected && !element.matches(":disabled"),
  );
  const around = path[place]?.element;
  if (place === 0) around?.focus();
  else if (around?.closest("main, section, [role=dialog]")) {
    const next = sameButtonBeside(path, path[place - 1]);
    if (next) next.focus();
    else focusPart(around);
  }
}

/** A row has gone with its buttons: whoever deletes several finds the same button in the next one. */
function sameButtonBeside([opener]: FocusPath, row?: FocusPlace): HTMLElement | undefined {
  const near = row?.beside.find((each) => each?.isConnected);
  if (!opener || !row || !near || near.classList[0] !== row.element.classList[0]) return;
  const buttonsIn = (element: Element) => [...element.querySelectorAll<HTMLElement>("button")];
  const order = buttonsIn(row.element).indexOf(opener.element);
  const next = buttonsIn(near)[order];
  // Another row may do something else there, such as cancel what was just started.
  return next?.className === opener.element.className ? next : undefined;
}
