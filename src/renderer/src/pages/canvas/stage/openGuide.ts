import { useCanvas } from "../../../canvas/useCanvas.ts";
import { byWork } from "../../../stores/projects/byWork.ts";
import { type CanvasGuideText, guideFor } from "../guide.ts";
import { countNodes } from "../nodeCounts.ts";

/** By work. */
export const useClosedGuides = byWork<true>();

type Canvas = Pick<ReturnType<typeof useCanvas.getState>, "project" | "nodes">;

/** Null where nothing is lacking, or nobody wants to hear of it. */
export function openGuide(
  { project, nodes }: Canvas,
  closed: Readonly<Record<string, true>>,
): CanvasGuideText | null {
  return project && !closed[project.id] ? guideFor(project.kind, countNodes(nodes)) : null;
}

/** Beyond the margin that a view leaves at its top, in stage pixels. */
const GUIDE_COVERS = 120;

/** How much lower a view has to begin, so that the guide lies on no card. */
export function coveredByGuide(): number {
  return openGuide(useCanvas.getState(), useClosedGuides.getState()) ? GUIDE_COVERS : 0;
}
