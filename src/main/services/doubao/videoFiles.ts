import { join } from "node:path";
import { getDataDir } from "../../base/dataFolder.ts";
import { writeInFolder } from "../../base/files.ts";

const VIDEO_DATA = /^data:([^,]*);base64,/i;

export function isVideoData(address: string): boolean {
  return VIDEO_DATA.test(address);
}

/** Writes a video that came as text to a file of its own and answers its path. */
export async function keepVideo(taskId: string, dataUrl: string): Promise<string> {
  const [start = "", type = ""] = VIDEO_DATA.exec(dataUrl) ?? [];
  const end = /webm/i.test(type) ? "webm" : "mp4";
  const path = join(getDataDir(), "videos", `${encodeURIComponent(taskId)}.${end}`);
  await writeInFolder(path, [Buffer.from(dataUrl.slice(start.length), "base64")]);
  return path;
}
