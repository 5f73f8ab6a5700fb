import { Check } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import type { StylePreset } from "../../../../../../shared/types/catalog.ts";
import { moveFocusByArrows } from "../../../../widgets/arrowKeys.ts";
import { Badge } from "../../../../widgets/Badge.tsx";
import { useFocusReturn } from "../../../../widgets/useFocusReturn.ts";
import { usePopover } from "../../../../widgets/usePopover.ts";
import styles from "./PresetList.module.css";

/** The presets of one or more kinds over the composer bar; one of them can be chosen. */
export function PresetList({
  anchor,
  label,
  children,
}: {
  anchor: Element;
  label: string;
  /** One or more PresetGroups. */
  children: ReactNode;
}) {
  const panel = useRef<HTMLDivElement>(null);
  useFocusReturn();
  usePopover(panel, panel, anchor, "above", "start");

  useEffect(() => {
    const options = panel.current?.querySelectorAll<HTMLElement>("[role=option]") ?? [];
    const chosen = [...options].find((option) => option.ariaSelected === "true");
    (chosen ?? options[0])?.focus();
  }, []);

  return (
    <div
      ref={panel}
      popover="manual"
      className={styles.list}
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={(event) => moveFocusByArrows(event, "[role=option]", "column")}
    >
      {children}
    </div>
  );
}

export function PresetGroup({
  title,
  icon,
  presets,
  note,
  chosen,
  showGenre = true,
  onPick,
}: {
  title: string;
  icon: ReactNode;
  presets: readonly StylePreset[];
  /** Stands in the place of presets. */
  note: string | null;
  chosen: StylePreset | null;
  showGenre?: boolean;
  onPick: (preset: StylePreset) => void;
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has no place in a listbox
    <div className={styles.group} role="group" aria-label={title}>
      <p className={styles.title}>{title}</p>
      {note && <p className={styles.note}>{note}</p>}
      {presets.map((preset) => {
        const { id, name, genre, description, prompt } = preset;
        const isChosen = id === chosen?.id;
        return (
          <button
            key={id}
            type="button"
            role="option"
            className={styles.preset}
            aria-selected={isChosen}
            title={prompt}
            onClick={() => onPick(preset)}
          >
            {icon}
            <span className={styles.texts}>
              <span className={styles.name}>
                {name}
                {showGenre && genre && <Badge>{genre}</Badge>}
              </span>
              <small>{description || prompt}</small>
            </span>
            {isChosen && <Check className={styles.tick} aria-hidden />}
          </button>
        );
      })}
    </div>
  );
}
