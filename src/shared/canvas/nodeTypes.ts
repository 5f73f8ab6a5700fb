import type { CanvasFreeType, CanvasNodeType, CanvasStructuralType } from "../types/canvas.ts";

/** They mirror the project and are never made or deleted on the canvas. */
export const STRUCTURAL_NODE_TYPES: readonly CanvasStructuralType[] = [
  "chapter",
  "scene",
  "shot",
  "character",
  "worldbook",
];

/** Made by the creator or the assistant, in the order in which they are offered. */
export const FREE_NODE_TYPES: readonly CanvasFreeType[] = [
  "text",
  "script",
  "storyboard",
  "image",
  "video",
  "audio",
  "resource",
];

export const NODE_TYPES: readonly CanvasNodeType[] = [...STRUCTURAL_NODE_TYPES, ...FREE_NODE_TYPES];

export const CANVAS_TYPE_TEXT: Record<CanvasNodeType, string> = {
  chapter: "章节",
  scene: "场",
  shot: "镜头",
  character: "角色",
  worldbook: "世界观",
  text: "文本",
  script: "脚本",
  storyboard: "分镜",
  image: "图片",
  video: "视频",
  audio: "音频",
  resource: "资源",
};

export function isFreeNodeType(type: unknown): type is CanvasFreeType {
  return (FREE_NODE_TYPES as readonly unknown[]).includes(type);
}

export function isStructuralNodeType(type: unknown): type is CanvasStructuralType {
  return (STRUCTURAL_NODE_TYPES as readonly unknown[]).includes(type);
}
