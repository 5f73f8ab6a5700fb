import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import type { CanvasFreeType } from "../../../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import type { Point } from "../../../canvas/geometry.ts";
import { isMediaNodeType } from "../../../canvas/mediaNodes.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { middleOf } from "../../../canvas/viewport.ts";
import type { ChapterView } from "../../../canvas/viewTypes.ts";
import { usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { freeStage } from "./freeStage.ts";
import { tellStep } from "./tellStep.ts";
import { changeOverlay } from "./useStage.ts";
import { focusNode } from "./viewActions.ts";

const { toast } = useUi.getState();

/** Where a card of this type stands in the middle of the stage. */
function worldCenter(type: CanvasFreeType): Point {
  const { x, y } = middleOf(useCanvas.getState().viewport, freeStage());
  return {
    x: Math.round(x - NODE_WIDTH[type] / 2),
    y: Math.round(y - NODE_HEIGHT[type] / 2),
  };
}

/** Without a place the card stands in the middle of the stage; the view goes to it either way. */
export function createNodeAt(type: CanvasFreeType, corner: Point = worldCenter(type)): void {
  const nodeId = useCanvas.getState().createNode(type, corner);
  if (!nodeId) {
    toast("新建失败：画布尚未加载完成", "error");
    return;
  }
  focusNode(nodeId, 1.1);
  toast(`已新建${CANVAS_TYPE_TEXT[type]}节点`, "success");
}

export function deleteNode(nodeId: string): void {
  const step = useCanvas.getState().deleteNode(nodeId);
  if (step) tellStep("节点已删除", step);
  else toast("结构节点不可删除，可折叠或过滤", "info");
  changeOverlay({ type: "close-menu" });
  changeOverlay({ type: "close-detail" });
}

export function deleteEdge(edgeId: string): boolean {
  const isDeleted = useCanvas.getState().deleteEdge(edgeId);
  changeOverlay({ type: "close-menu" });
  if (isDeleted) toast("已删除关联", "success");
  return isDeleted;
}

/** There is no generation yet: the node only waits in the queue for a moment. */
export function generateNodePlaceholder(nodeId: string): void {
  const { nodes, queueNode } = useCanvas.getState();
  const node = nodes.find(({ id }) => id === nodeId);
  if (!node || !isMediaNodeType(node.type)) return;
  queueNode(nodeId);
  const model = node.data?.model || "未选模型";
  toast(
    `「${model}」生成能力为占位：已把状态置为「排队中」，接入网关生成接口后可直接产出媒体。`,
    "info",
  );
}

/** Has the chapter's text written; the run is followed on the workbench. */
export async function generateChapter(projectId: string, chapter: ChapterView): Promise<void> {
  const run = { kind: "chapter-draft", projectId, targetId: chapter.refId } as const;
  await usePipelines.getState().run(run, "本章正文", {
    started: "已启动「本章正文」生成，可在工坊查看进度",
    failed: "没有启动，请重试",
  });
}
