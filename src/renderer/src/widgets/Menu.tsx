import { Check } from "lucide-react";
import {
  type ComponentProps,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
} from "react";
import { moveFocusByArrows } from "./arrowKeys.ts";
import { classNames } from "./classNames.ts";
import styles from "./Menu.module.css";
import { useDismiss } from "./useDismiss.ts";
import { useFocusReturn } from "./useFocusReturn.ts";
import { type PopoverAlign, type PopoverSide, usePopover } from "./usePopover.ts";

const ITEMS = "[role^=menuitem]:enabled";

const MIDDLE_BUTTON = 1;

export interface MenuProps {
  /** The element that the menu opens beside; without one the menu is closed. */
  anchor: Element | null;
  side?: PopoverSide;
  align?: PopoverAlign;
  onClose: () => void;
  /** The accessible name. */
  label: string;
  children: ReactNode;
}

export function Menu({ anchor, ...frame }: MenuProps) {
  return anchor && <AnchoredMenu anchor={anchor} {...frame} />;
}

function AnchoredMenu({
  anchor,
  side = "below",
  align = "end",
  ...frame
}: Omit<MenuProps, "anchor"> & { anchor: Element }) {
  const layer = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  usePopover(layer, panel, anchor, side, align);
  return <MenuLayer layer={layer} panel={panel} {...frame} />;
}

/**
 * A menu over the whole window: a press beside it only closes it, for a clear layer takes the click.
 * Whoever draws it shows the layer and places the panel.
 */
export function MenuLayer({
  layer,
  panel,
  onClose,
  label,
  children,
}: Pick<MenuProps, "onClose" | "label" | "children"> & {
  layer: RefObject<HTMLDivElement | null>;
  panel: RefObject<HTMLDivElement | null>;
}) {
  useFocusReturn();
  useDismiss(true, onClose);

  function closeFromLayer(event: MouseEvent) {
    if (event.target === event.currentTarget) onClose();
  }

  useEffect(() => {
    panel.current?.querySelector<HTMLElement>(ITEMS)?.focus();
  }, [panel]);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard closes with Escape
    // biome-ignore lint/a11y/noStaticElementInteractions: the same
    <div
      ref={layer}
      popover="manual"
      className={styles.layer}
      onClick={closeFromLayer}
      // The right button's press ends in its own event, which has to land here too.
      onAuxClick={(event) => event.button === MIDDLE_BUTTON && closeFromLayer(event)}
      onContextMenu={(event) => {
        event.preventDefault();
        closeFromLayer(event);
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
        moveFocusByArrows(event, ITEMS, "column");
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
  /** Of an item that switches something on and off. */
  checked?: boolean;
}

export function MenuItem({
  icon,
  hint,
  danger,
  checked,
  className,
  children,
  ...rest
}: MenuItemProps) {
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: only the one of the two roles has it
    <button
      type="button"
      {...rest}
      role={checked === undefined ? "menuitem" : "menuitemcheckbox"}
      aria-checked={checked}
      tabIndex={-1}
      className={classNames(styles.item, danger && styles.danger, className)}
    >
      {icon}
      <span className={styles.label}>{children}</span>
      {hint && <span className={styles.hint}>{hint}</span>}
      {checked && <Check aria-hidden />}
    </button>
  );
}

/** Says what the items below it are for. */
export function MenuTitle({ children }: { children: ReactNode }) {
  return <p className={styles.title}>{children}</p>;
}

export function MenuSeparator() {
  return <hr className={styles.separator} />;
}
