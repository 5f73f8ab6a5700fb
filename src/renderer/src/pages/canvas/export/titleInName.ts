import { cutText } from "../../../../../shared/text.ts";

/** How the names of a canvas's files begin. */
export function titleInName(title: string): string {
  return cutText(title || "未命名作品", 80);
}
