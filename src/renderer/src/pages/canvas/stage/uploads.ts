import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import { cutText } from "../../../../../shared/text.ts";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { type CanvasMediaType, mediaNodeTypeOfFile } from "../../../canvas/mediaNodes.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { worldCenter } from "./nodeActions.ts";

const { toast } = useUi.getState();

const FILE_NOTE = "本地文件：";
const LONGEST_TITLE = 80;

/** What shows the file on its card: an address that serves until the application ends. */
function previewOf(file: File, note = "") {
  const otherLines = note
    .split("\n")
    .filter((line) => !line.trim().startsWith(FILE_NOTE))
    .join("\n")
    .trim();
  const fileLine = `${FILE_NOTE}${file.name}（blob 预览，重启应用后需重新上传）`;
  return {
    url: URL.createObjectURL(file),
    note: [otherLines, fileLine].filter(Boolean).join("\n"),
  };
}

function titleOf(file: File, type: CanvasMediaType): string {
  const name = cutText(file.name.replace(/\.[^.]+$/, "").trim(), LONGEST_TITLE);
  return name || `上传${CANVAS_TYPE_TEXT[type]}`;
}

function nodeOf(nodeId: string | null): CanvasNode | undefined {
  return useCanvas.getState().nodes.find(({ id }) => id === nodeId);
}

/**
 * Files that were chosen at once: the first one of the selected media node's type goes into that node,
 * every other one gets a node of its own.
 */
export function uploadFiles(files: readonly File[]): void {
  let selected = nodeOf(useCanvas.getState().selectedId);
  for (const file of files) {
    const type = mediaNodeTypeOfFile(file.type);
    if (!type) toast("仅支持图片 / 视频 / 音频文件", "error");
    else if (selected?.type === type) {
      fillNode(selected, file, type);
      selected = undefined;
    } else addNode(file, type);
  }
}

function fillNode({ id, data }: CanvasNode, file: File, type: CanvasMediaType): void {
  const title = titleOf(file, type);
  const preview = previewOf(file, data?.note);
  useCanvas.getState().updateNodeData(id, { ...preview, title, status: "idle" });
  tellUploaded(file, type);
}

function addNode(file: File, type: CanvasMediaType): void {
  const { createNode, updateNodeData } = useCanvas.getState();
  const nodeId = createNode(type, worldCenter(type));
  if (!nodeId) {
    toast("上传失败：画布尚未加载完成", "error");
    return;
  }
  updateNodeData(nodeId, { ...previewOf(file), title: titleOf(file, type), status: "idle" });
  toast(`已上传「${file.name}」并新建${CANVAS_TYPE_TEXT[type]}节点`, "success");
}

/** Any file: it becomes what the node shows or links to. */
export function uploadToNode(nodeId: string, file: File): void {
  const node = nodeOf(nodeId);
  if (!node) {
    toast("上传失败：节点不存在", "error");
    return;
  }
  useCanvas.getState().updateNodeData(nodeId, previewOf(file, node.data?.note));
  tellUploaded(file, node.type);
}

function tellUploaded(file: File, type: CanvasNode["type"]): void {
  toast(`已上传「${file.name}」到${CANVAS_TYPE_TEXT[type]}节点`, "success");
}
