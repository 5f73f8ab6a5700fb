import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { scrollToStart } from "../../browser/scrollToStart.ts";
import { type SettingsFocus, takeSettingsFocus } from "../../shell/settingsFocus.ts";

const SCROLL_AFTER_MS = 90;
const HIGHLIGHT_MS = 1800;

export interface FocusRequest {
  /** Around the part that was asked for. */
  anchor: RefObject<HTMLDivElement | null>;
  highlighted: boolean;
}

/**
 * Follows another page's request for one part of the settings: shows it, scrolls to it and
 * highlights it once. `shown` is the part on view.
 */
export function useFocusRequest(
  isLoaded: boolean,
  shown: string | null,
  show: (focus: SettingsFocus) => void,
): FocusRequest {
  const anchor = useRef<HTMLDivElement>(null);
  const [pending, setPending] = useState<SettingsFocus | null>(null);
  const [highlighted, setHighlighted] = useState(false);

  const follow = useEffectEvent(() => {
    const focus = takeSettingsFocus();
    if (!focus) return;
    show(focus);
    setPending(focus);
  });
  // Not before the page has loaded: in development the first effects run twice.
  useEffect(() => {
    if (isLoaded) follow();
  }, [isLoaded]);

  const isShown = pending !== null && shown === pending;
  useEffect(() => {
    if (!isShown) return;
    const timer = setTimeout(() => {
      scrollToStart(anchor.current);
      setHighlighted(true);
      setTimeout(() => {
        setHighlighted(false);
        setPending(null);
      }, HIGHLIGHT_MS);
    }, SCROLL_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isShown]);

  return { anchor, highlighted };
}
