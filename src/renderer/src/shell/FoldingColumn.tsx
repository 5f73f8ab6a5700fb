import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { classNames } from "../widgets/classNames.ts";
import { useDismiss } from "../widgets/useDismiss.ts";
import styles from "./FoldingColumn.module.css";
import { useRoute } from "./router.ts";

/**
 * A column at the left of the page. In a narrow window, and in most windows beside a text, only a strip of
 * it stays. It opens over the page for a click or the keyboard's focus, never for a pointer that passes, and
 * folds once something is chosen.
 */
export function FoldingColumn({
  besideText = false,
  iconsLead = false,
  children,
}: {
  besideText?: boolean;
  /** A click on an icon of the strip does what the icon stands for. */
  iconsLead?: boolean;
  children: ReactNode;
}) {
  const place = useRef<HTMLDivElement>(null);
  const [isOpen, setOpen] = useState(false);
  const route = useRoute();
  useDismiss(isOpen, () => setOpen(false), place);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another page or work is shown
  useEffect(() => setOpen(false), [route]);

  function open() {
    const column = place.current?.firstElementChild;
    const isFolded = column && column.clientWidth > (place.current?.clientWidth ?? 0);
    if (isFolded) setOpen(true);
    return isFolded;
  }

  function onClick(event: MouseEvent<HTMLElement>) {
    const { detail, target } = event;
    const isOnIcon = iconsLead && (target as Element).closest("button:not([aria-expanded])");
    // The second of two clicks would land on what the first one has uncovered.
    const isMeant = detail === 0 || (isOpen ? detail === 1 : isOnIcon);
    if (!isMeant && open()) event.stopPropagation();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it opens for the keyboard's focus
    <div
      ref={place}
      className={classNames(styles.place, besideText && styles.besideText, isOpen && styles.open)}
      onClickCapture={onClick}
      onFocus={({ target }) => {
        if (target.matches(":focus-visible")) open();
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (relatedTarget && !currentTarget.contains(relatedTarget)) setOpen(false);
      }}
    >
      {children}
    </div>
  );
}
