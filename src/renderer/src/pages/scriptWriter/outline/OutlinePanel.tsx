import type { WriterPanelProps } from "../writerPanel.ts";
import { FreeOutline } from "./FreeOutline.tsx";
import { WorkOutline } from "./WorkOutline.tsx";

/** Plans a work's episodes, or those of a story that has no work yet. */
export function OutlinePanel({ project }: WriterPanelProps) {
  return project ? <WorkOutline project={project} /> : <FreeOutline />;
}
