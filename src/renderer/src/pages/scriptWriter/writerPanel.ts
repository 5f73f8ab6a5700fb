import type { Chapter, Project } from "../../../../shared/types/project.ts";
import type { WriterStepId } from "../../shell/router.ts";
import { flattenChapters } from "../../stores/projects/volumes.ts";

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
export function panelKey(step: WriterStepId, work: WriterPanelProps): string {
  return placeKey(work) + step;
}

function placeKey({ project, chapter }: WriterPanelProps): string {
  return `${project?.id ?? "free"}/${chapter?.id ?? "none"}/`;
}

/** Whether a panel of the work can still show what lies under the key: its chapter may have gone. */
export function isShownIn(project: Project, key: string): boolean {
  const chapters = flattenChapters(project).map(({ chapter }) => chapter);
  const shown = chapters.length > 0 ? chapters : [null];
  return shown.some((chapter) => key.startsWith(placeKey({ project, chapter })));
}
