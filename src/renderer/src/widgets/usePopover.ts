import { type RefObject, useLayoutEffect } from "react";

export type PopoverSide = "above" | "below";
export type PopoverAlign = "start" | "middle" | "end";

const GAP = 6;
const MARGIN = 8;

/**
 * Keeps a panel beside its anchor while both are shown: on the wanted side, or on the other when
 * only that one has the room, and never over the window's edge. `layer` is the element with the
 * `popover` attribute, the panel itself or one around it; no container can clip it.
 */
export function usePopover(
  layer: RefObject<HTMLElement | null>,
  panel: RefObject<HTMLElement | null>,
  anchor: Element,
  side: PopoverSide,
  align: PopoverAlign,
): void {
  useLayoutEffect(() => {
    layer.current?.showPopover();
    const place = () => {
      if (panel.current) placeBeside(panel.current, anchor.getBoundingClientRect(), side, align);
    };
    place();
    window.addEventListener("resize", place);
    window.addEventListener("scroll", place, true);
    const anchorSize = new ResizeObserver(place);
    anchorSize.observe(anchor);
    return () => {
      anchorSize.disconnect();
      window.removeEventListener("resize", place);
      window.removeEventListener("scroll", place, true);
    };
  }, [layer, panel, anchor, side, align]);
}

function placeBeside(
  panel: HTMLElement,
  anchor: DOMRect,
  side: PopoverSide,
  align: PopoverAlign,
): void {
  const { clientWidth, clientHeight } = document.documentElement;
  const room = {
    above: anchor.top - GAP - MARGIN,
    below: clientHeight - anchor.bottom - GAP - MARGIN,
  };
  const { style } = panel;
  style.maxHeight = "";
  const { offsetWidth: width, offsetHeight: height } = panel;
  const other = side === "above" ? "below" : "above";
  const taken = height > room[side] && room[other] > room[side] ? other : side;
  if (height > room[taken]) style.maxHeight = `${room[taken]}px`;
  const left = {
    start: anchor.left,
    middle: (anchor.left + anchor.right - width) / 2,
    end: anchor.right - width,
  }[align];
  style.left = `${Math.max(MARGIN, Math.min(left, clientWidth - width - MARGIN))}px`;
  style.top = taken === "below" ? `${anchor.bottom + GAP}px` : "auto";
  style.bottom = taken === "above" ? `${clientHeight - anchor.top + GAP}px` : "auto";
}
