import { useRef, useState } from "react";
import type { StylePreset } from "../../../../../../shared/types/catalog.ts";
import styles from "./CanvasComposer.module.css";
import { ComposerTools } from "./ComposerTools.tsx";
import { PromptField } from "./PromptField.tsx";
import { useMediaTarget } from "./useMediaTarget.ts";

/** The presets whose words go behind the typed ones. */
export interface ChosenPresets {
  style: StylePreset | null;
  promptStyle: StylePreset | null;
}

/** Writes prompts into the selected picture, video or audio node, and brings files onto the canvas. */
export function CanvasComposer({
  onUploadFiles,
}: {
  /** All files of one choice, in their order. */
  onUploadFiles: (files: File[]) => void;
}) {
  const bar = useRef<HTMLElement>(null);
  const target = useMediaTarget();
  const [chosen, setChosen] = useState<ChosenPresets>({ style: null, promptStyle: null });
  const choose = (change: Partial<ChosenPresets>) => setChosen((held) => ({ ...held, ...change }));
  return (
    <section ref={bar} className={styles.frame} aria-label="画布工具条">
      <div className={styles.composer} data-target={target ? "" : undefined}>
        <ComposerTools
          bar={bar}
          target={target}
          chosen={chosen}
          onChoose={choose}
          onUploadFiles={onUploadFiles}
        />
        <PromptField target={target} chosen={chosen} onChoose={choose} />
      </div>
    </section>
  );
}
