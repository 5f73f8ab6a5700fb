import { type ComponentProps, type ReactNode, useEffect, useRef } from "react";
import { moveFocusByArrows } from "./arrowKeys.ts";
import { classNames } from "./classNames.ts";
import styles from "./OptionList.module.css";
import { useFocusReturn } from "./useFocusReturn.ts";
import { type PopoverSide, usePopover } from "./usePopover.ts";

/** Options beside the button that they belong to; the keys begin at the chosen one. */
export function OptionList({
  id,
  label,
  anchor,
  side,
  head,
  foot,
  className,
  children,
}: {
  id?: string;
  /** The accessible name. */
  label: string;
  anchor: Element;
  side: PopoverSide;
  /** Above and below the options, for what is none. */
  head?: ReactNode;
  foot?: ReactNode;
  className?: string;
  children: ReactNode;
}) {
  const panel = useRef<HTMLDivElement>(null);
  useFocusReturn();
  usePopover(panel, panel, anchor, side, "start");
  useEffect(() => {
    const chosen = panel.current?.querySelector<HTMLElement>("[aria-selected=true]");
    (chosen ?? panel.current?.querySelector<HTMLElement>("[role=option]"))?.focus();
  }, []);

  return (
    <div ref={panel} popover="manual" className={classNames(styles.list, className)}>
      {head}
      <div
        id={id}
        role="listbox"
        aria-label={label}
        tabIndex={-1}
        onKeyDown={(event) => moveFocusByArrows(event, "[role=option]", "column")}
      >
        {children}
      </div>
      {foot}
    </div>
  );
}

export function OptionGroup({
  title,
  className,
  children,
}: {
  title: string;
  className?: string;
  children: ReactNode;
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has no place in a listbox
    <div role="group" aria-label={title} className={className}>
      <p className={styles.title}>{title}</p>
      {children}
    </div>
  );
}

/** What is `small` in it steps back. */
export function Option({
  chosen,
  className,
  ...rest
}: ComponentProps<"button"> & { chosen: boolean }) {
  return (
    <button
      type="button"
      {...rest}
      role="option"
      className={classNames(styles.option, className)}
      aria-selected={chosen}
    />
  );
}
