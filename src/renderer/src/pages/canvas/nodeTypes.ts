import { CANVAS_TYPE_TEXT, FREE_NODE_TYPES } from "../../../../shared/canvas/nodeTypes.ts";
import type { CanvasFreeType } from "../../../../shared/types/canvas.ts";
import { type CanvasMediaType, mediaCapability } from "../../canvas/mediaNodes.ts";

export interface FreeNodeMeta {
  type: CanvasFreeType;
  label: string;
  hint: string;
  /** Which models its model picker offers. */
  capability: CanvasMediaType | "text";
}

const HINTS: Record<CanvasFreeType, string> = {
  text: "自由文本 / 灵感碎片 / 剧情笔记",
  script: "分集脚本 / 场景台词结构",
  storyboard: "画面描述 + 景别 / 运镜",
  image: "生图提示词 + 图片预览",
  video: "生视频提示词 + 视频预览",
  audio: "配音 / 音效 / 音乐预览",
  resource: "文件 / 链接 / 外部素材",
};

/** What a new node can be, in the order in which it is offered. */
export const NEW_NODE_ITEMS: readonly FreeNodeMeta[] = FREE_NODE_TYPES.map((type) => ({
  type,
  label: CANVAS_TYPE_TEXT[type],
  hint: HINTS[type],
  capability: mediaCapability(type),
}));

export const FREE_NODE_META = Object.fromEntries(
  NEW_NODE_ITEMS.map((item) => [item.type, item]),
) as Record<CanvasFreeType, FreeNodeMeta>;
