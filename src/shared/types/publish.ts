export type PublishPlatform = "xiaohongshu" | "toutiao" | "wechatMp" | "douyin";

export type DraftStatus = "draft" | "ready" | "published";

export interface PublishDraft {
  id: string;
  title: string;
  content: string;
  platforms: PublishPlatform[];
  /**
   * Addresses for `<img src>`, in order. The page hands a new picture over as a data URL (Base64); the
   * core keeps it as a file and answers with that file's address, by which the page names the picture
   * from then on. The file goes with the last draft that names it.
   */
  images?: string[];
  status: DraftStatus;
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
