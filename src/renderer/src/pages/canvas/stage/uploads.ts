import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import { messageOf } from "../../../../../shared/messageOf.ts";
import { cutText } from "../../../../../shared/text.ts";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { type CanvasMediaType, mediaNodeTypeOfFile } from "../../../canvas/mediaNodes.ts";
import { addressUntilEnd, keepPicture } from "../../../canvas/pictures.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { worldCenter } from "./nodeActions.ts";

const { toast } = useUi.getState();

const FILE_NOTE = "本地文件：";
const UNTIL_END = "（blob 预览，重启应用后需重新上传）";
const LONGEST_TITLE = 80;

interface Upload {
  /** What shows the file on its card. */
  shown: { url: string; note: string };
  /** Settles when it is there after a restart, too, as far as it is to be. */
  stored: Promise<void>;
}

/** Pictures are kept; an address of any other file serves until the application ends. */
function upload(file: File, note = ""): Upload {
  const isPicture = mediaNodeTypeOfFile(file.type) === "image";
  const { address, stored } = isPicture
    ? keepPicture(useCanvas.getState().projectId ?? "", file)
    : { address: addressUntilEnd(file), stored: Promise.resolve() };
  const otherLines = note
    .split("\n")
    .filter((line) => !line.trim().startsWith(FILE_NOTE))
    .join("\n")
    .trim();
  const fileLine = `${FILE_NOTE}${file.name}${isPicture ? "" : UNTIL_END}`;
  return {
    shown: { url: address, note: [otherLines, fileLine].filter(Boolean).join("\n") },
    stored,
  };
}

async function tellUploaded({ name }: File, { stored }: Upload, to: string): Promise<void> {
  try {
    await stored;
    toast(`已上传「${name}」${to}`, "success");
  } catch (error) {
    toast(`「${name}」没有存上，重启应用后需重新上传。${messageOf(error)}`, "error");
  }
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
  const its = upload(file, data?.note);
  useCanvas.getState().updateNodeData(id, { ...its.shown, title, status: "idle" });
  void tellUploaded(file, its, `到${CANVAS_TYPE_TEXT[type]}节点`);
}

function addNode(file: File, type: CanvasMediaType): void {
  const { createNode, updateNodeData } = useCanvas.getState();
  const nodeId = createNode(type, worldCenter(type));
  if (!nodeId) {
    toast("上传失败：画布尚未加载完成", "error");
    return;
  }
  const its = upload(file);
  updateNodeData(nodeId, { ...its.shown, title: titleOf(file, type), status: "idle" });
  void tellUploaded(file, its, `并新建${CANVAS_TYPE_TEXT[type]}节点`);
}

/** Any file: it becomes what the node shows or links to. */
export function uploadToNode(nodeId: string, file: File): void {
  const node = nodeOf(nodeId);
  if (!node) {
    toast("上传失败：节点不存在", "error");
    return;
  }
  const its = upload(file, node.data?.note);
  useCanvas.getState().updateNodeData(nodeId, its.shown);
  void tellUploaded(file, its, `到${CANVAS_TYPE_TEXT[node.type]}节点`);
}
