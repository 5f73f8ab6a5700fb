import type { Chapter, Project } from "../../../../shared/types/project.ts";
import type { WriterStepId } from "../../shell/router.ts";

/**
 * What each panel of the script writer is given. All panels stay alive while one is shown; another work
 * or chapter gives a fresh panel, so what has to outlive it lies in `scriptTexts` or a prompt run.
 */
export interface WriterPanelProps {
  /** The open work as it is stored now. Null in free mode: then nothing may be written. */
  project: Project | null;
  /** Its chosen chapter; null in free mode and in a work that has none. */
  chapter: Chapter | null;
}

/**
 * Names what a panel holds for a work and a chapter: its texts, and its model replies. A panel that
 * holds several puts their names behind it.
 */
export function panelKey(step: WriterStepId, { project, chapter }: WriterPanelProps): string {
  return `${project?.id ?? "free"}/${chapter?.id ?? "none"}/${step}`;
}
