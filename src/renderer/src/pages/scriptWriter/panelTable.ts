import type { ComponentType } from "react";
import type { WriterStepId } from "../../shell/router.ts";
import { CharacterPanel } from "./characters/CharacterPanel.tsx";
import { DiagnosePanel } from "./diagnose/DiagnosePanel.tsx";
import { DialoguePanel } from "./dialogue/DialoguePanel.tsx";
import { OutlinePanel } from "./outline/OutlinePanel.tsx";
import { ParsePanel } from "./parse/ParsePanel.tsx";
import { ShotsPanel } from "./shots/ShotsPanel.tsx";
import type { WriterPanelProps } from "./writerPanel.ts";

/** The panel of each step. */
export const WRITER_PANELS: Record<WriterStepId, ComponentType<WriterPanelProps>> = {
  parse: ParsePanel,
  diagnose: DiagnosePanel,
  outline: OutlinePanel,
  characters: CharacterPanel,
  dialogue: DialoguePanel,
  shots: ShotsPanel,
};
