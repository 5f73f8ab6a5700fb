export type PublishPlatform = "xiaohongshu" | "toutiao" | "wechatMp" | "douyin";

export type PublishStatus = "draft" | "ready" | "published";

export interface PublishDraft {
  id: string;
  title: string;
  content: string;
  platforms: PublishPlatform[];
  /** Data URLs. */
  images?: string[];
  status: PublishStatus;
  topicId?: string;
  createdAt: string;
  updatedAt: string;
  publishedAt?: string;
  /** Topic tags, separated by blanks or commas. */
  note?: string;
}

export interface PublishCopyRequest {
  /** The draft's id. */
  id: string;
  platform: PublishPlatform;
}

export interface PublishCopyResult {
  ok: boolean;
  text: string;
}
