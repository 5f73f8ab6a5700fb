import { type ReactNode, type RefObject, useRef, useState } from "react";
import type { StylePreset } from "../../../../../../shared/types/catalog.ts";
import { useWhenReleased } from "../../../../browser/useWhenReleased.ts";
import { classNames } from "../../../../widgets/classNames.ts";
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
  const choose = (change: Partial<ChosenPresets>) => setChosen((now) => ({ ...now, ...change }));
  return (
    <Bar element={bar} hasTarget={target !== null}>
      <ComposerTools
        bar={bar}
        target={target}
        chosen={chosen}
        onChoose={choose}
        onUploadFiles={onUploadFiles}
      />
      <PromptField target={target} chosen={chosen} onChoose={choose} />
    </Bar>
  );
}

/** What it holds isn't drawn again with each press. */
function Bar({
  element,
  hasTarget,
  children,
}: {
  element: RefObject<HTMLElement | null>;
  hasTarget: boolean;
  children: ReactNode;
}) {
  const [isWriting, setWriting] = useState(false);
  const isTall = useWhenReleased(hasTarget || isWriting);
  return (
    <section
      ref={element}
      className={styles.frame}
      aria-label="画布工具条"
      onFocus={({ target }) => setWriting(target.matches("textarea"))}
      onBlur={() => setWriting(false)}
    >
      <div className={classNames(styles.composer, isTall && styles.tall)}>{children}</div>
    </section>
  );
}
