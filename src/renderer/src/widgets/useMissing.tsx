import { type ComponentProps, type ReactNode, type SyntheticEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import styles from "./useMissing.module.css";
import { usePopover } from "./usePopover.ts";

/** What has to be done before a button can be pressed, as a sentence; none when it can. */
export type Missing = string | false | null | undefined;

/**
 * A button that can't be pressed yet says why: as long as the pointer or the keyboard is on it, and
 * when it is pressed all the same. `props` belong on the button, `hint` beside it.
 */
export function useMissing(missing: Missing): {
  props: Pick<ComponentProps<"button">, "onClick" | "title">;
  hint: ReactNode;
} {
  const [anchor, setAnchor] = useState<Element | null>(null);
  if (!missing) {
    if (anchor) setAnchor(null);
    return { props: {}, hint: null };
  }
  const show = ({ currentTarget }: SyntheticEvent) => setAnchor(currentTarget);
  const hide = () => setAnchor(null);
  const props = {
    "aria-disabled": true,
    "aria-description": missing,
    title: undefined,
    onClick: (event: SyntheticEvent) => {
      // Neither a form nor a tile around the button takes it for a press.
      event.preventDefault();
      event.stopPropagation();
      show(event);
    },
    onPointerEnter: show,
    onPointerLeave: hide,
    onFocus: (event: SyntheticEvent) => {
      if (event.currentTarget.matches(":focus-visible")) show(event);
    },
    onBlur: hide,
  };
  return {
    props,
    hint: anchor && createPortal(<Hint anchor={anchor} text={missing} />, document.body),
  };
}

function Hint({ anchor, text }: { anchor: Element; text: string }) {
  const bubble = useRef<HTMLParagraphElement>(null);
  usePopover(bubble, bubble, anchor, "above", "middle");
  return (
    <p ref={bubble} popover="manual" className={styles.hint} aria-hidden>
      {text}
    </p>
  );
}
