import type { ModelCapability } from "./types/catalog.ts";

/** In the order in which lists of models are grouped. */
export const MODEL_CAPABILITY_TEXT: Record<ModelCapability, string> = {
  text: "文本生成",
  image: "图像",
  video: "视频",
  audio: "音频",
  embedding: "向量",
  rerank: "重排序",
  unknown: "其他",
};
