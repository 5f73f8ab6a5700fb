import { cutText } from "../../../../../shared/text.ts";

/** A title as the beginning of a file's name. */
export function safeFileName(title: string): string {
  return cutText((title || "未命名作品").replace(/[\\/:*?"<>|]/g, "_"), 80);
}
