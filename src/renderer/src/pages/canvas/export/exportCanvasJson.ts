/*
 * Turns a canvas's layout into indented JSON and hands it to the download. `canvasLayoutFile`
 * builds the object and touches nothing outside it; `exportCanvasJson` serializes it, names the
 * file after the project and answers errors with false instead of throwing.
 */
import { isFreeNodeType } from "../../../../../shared/canvas/nodeTypes.ts";
import type {
  CanvasEdge,
  CanvasNode,
  CanvasNodeData,
  CanvasViewport,
} from "../../../../../shared/types/canvas.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { downloadBlob } from "../../../browser/download.ts";
import { titleInName } from "./titleInName.ts";

/** The format's own version; it changes only with the format. */
const LAYOUT_VERSION = "2.0.0";

/** The file of a canvas's layout. Its members are written in this order. */
export interface CanvasLayoutExport {
  app: "Inkwren";
  version: typeof LAYOUT_VERSION;
  kind: "canvas-layout";
  exportedAt: string;
  projectId: string;
  title: string;
  viewport: CanvasViewport;
  stats: { structural: number; free: number; edges: number };
  nodes: {
    id: string;
    type: CanvasNode["type"];
    /**
     * Left out when missing or empty, as are `data` and an edge's `label`; `collapsed` and `weak`
     * are written even when false.
     */
    refId?: string;
    x: number;
    y: number;
    collapsed: boolean;
    data?: CanvasNodeData;
  }[];
  edges: { id: string; from: string; to: string; weak: boolean; label?: string }[];
}

export interface CanvasLayout {
  project: Pick<Project, "id" | "title">;
  nodes: readonly CanvasNode[];
  edges: readonly CanvasEdge[];
  viewport: CanvasViewport;
}

/** Whether the file was handed to the download. */
export function exportCanvasJson(layout: CanvasLayout): boolean {
  // Covers building, serializing and the download, so the caller needs no catch of its own.
  try {
    const text = JSON.stringify(canvasLayoutFile(layout), null, 2);
    const data = new Blob([text], { type: "application/json;charset=utf-8" });
    downloadBlob(data, titleInName(layout.project.title), "-创作画布.json");
    return true;
  } catch (error) {
    console.error("[canvas export]", error);
    return false;
  }
}

export function canvasLayoutFile({
  project,
  nodes,
  edges,
  viewport,
}: CanvasLayout): CanvasLayoutExport {
  // Whatever isn't free counts as structural, so the two add up to all nodes: 10 with 3 free give
  // 7.
  const free = nodes.filter(({ type }) => isFreeNodeType(type)).length;
  // Members are picked one by one, so a field added to nodes or edges stays out of the file until
  // it is named here and in `CanvasLayoutExport`.
  return {
    app: "Inkwren",
    version: LAYOUT_VERSION,
    kind: "canvas-layout",
    exportedAt: new Date().toISOString(),
    projectId: project.id,
    title: project.title,
    viewport: { x: viewport.x, y: viewport.y, zoom: viewport.zoom },
    stats: { structural: nodes.length - free, free, edges: edges.length },
    nodes: nodes.map(({ id, type, refId, x, y, collapsed, data }) => ({
      id,
      type,
      ...(refId && { refId }),
      x,
      y,
      collapsed: collapsed === true,
      ...(data && { data }),
    })),
    edges: edges.map(({ id, from, to, weak, label }) => ({
      id,
      from,
      to,
      weak: weak === true,
      ...(label && { label }),
    })),
  };
}
