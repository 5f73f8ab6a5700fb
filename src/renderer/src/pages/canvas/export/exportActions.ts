/*
 * Runs the exports on the canvas as it is in the store at that moment, and reports the outcome in
 * a toast. Both take their edges from `visibleEdgesOf`; only the picture also drops those that
 * touch a filtered type.
 */
import { canvasDoc } from "../../../canvas/document.ts";
import { visibleEdgesOf } from "../../../canvas/links.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { exportCanvasJson } from "./exportCanvasJson.ts";
import { exportCanvasPng } from "./exportCanvasPng.ts";

const { toast } = useUi.getState();

/** Every card, and the edges between the types that are shown. */
export async function onExportPng(): Promise<void> {
  const { project, nodes, views, filters, ...edgeLists } = useCanvas.getState();
  const shown = new Set(nodes.filter(({ type }) => filters[type]).map(({ id }) => id));
  const edges = visibleEdgesOf(edgeLists).filter(
    ({ from, to }) => shown.has(from) && shown.has(to),
  );
  // Three outcomes: true is a file, false an empty canvas, and whatever is thrown a failure.
  try {
    const title = project ? project.title : "创作画布";
    const isThere = await exportCanvasPng({ nodes, views, edges, title });
    if (isThere) toast("画布已导出为 PNG", "success");
    else toast("画布为空，无法导出", "error");
  } catch (error) {
    console.error("[canvas export]", error);
    toast("导出失败", "error");
  }
}

/** Every card, and every edge that isn't hidden. */
export function onExportJson(): void {
  const canvas = useCanvas.getState();
  const { project, viewport } = canvas;
  // The file needs a project's id and title, so without one nothing happens; the picture makes do
  // with a general title.
  if (!project) return;
  const { nodes } = canvasDoc(canvas);
  if (exportCanvasJson({ project, nodes, edges: visibleEdgesOf(canvas), viewport })) {
    toast("画布布局已导出为 JSON", "success");
  } else toast("导出失败", "error");
}
