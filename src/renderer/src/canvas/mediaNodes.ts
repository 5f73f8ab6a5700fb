import type { CanvasMediaStatus, CanvasNodeType } from "../../../shared/types/canvas.ts";

export type CanvasMediaType = "image" | "video" | "audio";

const MEDIA_TYPES: readonly string[] = [
  "image",
  "video",
  "audio",
] satisfies readonly CanvasMediaType[];

export const MEDIA_STATUS_TEXT: Record<CanvasMediaStatus, string> = {
  idle: "待生成",
  queued: "排队中",
  generating: "生成中",
  done: "已完成",
  error: "生成失败",
};

export function isMediaNodeType(type: string): type is CanvasMediaType {
  return MEDIA_TYPES.includes(type);
}

/** Which models of the catalog a node of this type can choose from. */
export function mediaCapability(type: CanvasNodeType): CanvasMediaType | "text" {
  return isMediaNodeType(type) ? type : "text";
}

export function mediaNodeTypeOfFile(mime = ""): CanvasMediaType | null {
  const [family = ""] = mime.toLowerCase().split("/", 1);
  return mime.includes("/") && isMediaNodeType(family) ? family : null;
}

export function isMediaStatus(status: unknown): status is CanvasMediaStatus {
  return typeof status === "string" && Object.hasOwn(MEDIA_STATUS_TEXT, status);
}
