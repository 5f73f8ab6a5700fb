import type { ComponentType } from "react";
import type { WriterStepId } from "../../shell/router.ts";
import { DiagnosePanel } from "./diagnose/DiagnosePanel.tsx";
import { ParsePanel } from "./parse/ParsePanel.tsx";
import { ShotsPanel } from "./shots/ShotsPanel.tsx";
import type { WriterPanelProps } from "./writerPanel.ts";

/** The panel of each step. */
export const WRITER_PANELS: Partial<Record<WriterStepId, ComponentType<WriterPanelProps>>> = {
  parse: ParsePanel,
  diagnose: DiagnosePanel,
  shots: ShotsPanel,
};
