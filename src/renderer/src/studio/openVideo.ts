import { isWebAddress } from "../../../shared/isWebAddress.ts";
import { copyAndTell } from "../stores/ui/copyAndTell.ts";
import { openOutside } from "./openOutside.ts";

/** Opens a finished video in the system browser; the path of one on this computer goes to the clipboard. */
export function openVideo(place: string): void {
  if (isWebAddress(place)) openOutside(place, "无法打开链接");
  else
    void copyAndTell(place, `本地视频：${place}（路径已复制）`, `本地视频：${place}（复制失败）`);
}
