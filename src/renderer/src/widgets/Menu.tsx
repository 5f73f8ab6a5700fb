import { type ComponentProps, type ReactNode, useEffect, useRef } from "react";
import { moveFocusByArrows } from "./arrowKeys.ts";
import { classNames } from "./classNames.ts";
import styles from "./Menu.module.css";
import { useDismiss } from "./useDismiss.ts";
import { useFocusReturn } from "./useFocusReturn.ts";
import { usePopover } from "./usePopover.ts";

export interface MenuProps {
  /** The element that the menu opens under; without one the menu is closed. */
  anchor: Element | null;
  onClose: () => void;
  /** The accessible name. */
  label: string;
  children: ReactNode;
}

/** A press beside the menu only closes it: a clear layer takes the click. */
export function Menu({ anchor, ...frame }: MenuProps) {
  return anchor && <MenuFrame anchor={anchor} {...frame} />;
}

function MenuFrame({ anchor, onClose, label, children }: MenuProps & { anchor: Element }) {
  const layer = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  useFocusReturn();
  useDismiss(true, onClose);
  usePopover(layer, panel, anchor, "below", "end");

  useEffect(() => {
    panel.current?.querySelector<HTMLElement>("[role=menuitem]:enabled")?.focus();
  }, []);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard closes with Escape
    // biome-ignore lint/a11y/noStaticElementInteractions: the same
    <div
      ref={layer}
      popover="manual"
      className={styles.layer}
      onClick={(event) => {
        if (event.target === event.currentTarget) onClose();
      }}
      onContextMenu={(event) => {
        event.preventDefault();
        if (event.target === event.currentTarget) onClose();
      }}
    >
      <MenuPanel
        ref={panel}
        className={styles.placed}
        aria-label={label}
        onKeyDown={(event) => {
          if (event.key !== "Tab") return;
          event.preventDefault();
          onClose();
        }}
      >
        {children}
      </MenuPanel>
    </div>
  );
}

/** The menu's look and keys, for menus that a page places itself. */
export function MenuPanel({ className, onKeyDown, ...rest }: ComponentProps<"div">) {
  return (
    <div
      {...rest}
      className={classNames(styles.panel, className)}
      role="menu"
      tabIndex={-1}
      onKeyDown={(event) => {
        moveFocusByArrows(event, "[role=menuitem]:enabled", "column");
        onKeyDown?.(event);
      }}
    />
  );
}

export interface MenuItemProps extends ComponentProps<"button"> {
  icon?: ReactNode;
  /** At the right end: a shortcut, a state. */
  hint?: ReactNode;
  danger?: boolean;
}

export function MenuItem({ icon, hint, danger, className, children, ...rest }: MenuItemProps) {
  return (
    <button
      type="button"
      {...rest}
      role="menuitem"
      tabIndex={-1}
      className={classNames(styles.item, danger && styles.danger, className)}
    >
      {icon}
      <span className={styles.label}>{children}</span>
      {hint && <span className={styles.hint}>{hint}</span>}
    </button>
  );
}

export function MenuSeparator() {
  return <hr className={styles.separator} />;
}
