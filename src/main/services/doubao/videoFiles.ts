import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { getDataDir } from "../../base/dataFolder.ts";
import { writeFailure, writePiecesAtomic } from "../../base/files.ts";

const VIDEO_DATA = /^data:([^,]*);base64,/i;

export function isVideoData(address: string): boolean {
  return VIDEO_DATA.test(address);
}

/** Writes a video that came as text to a file of its own and answers its path. */
export async function keepVideo(taskId: string, dataUrl: string): Promise<string> {
  const [start = "", type = ""] = VIDEO_DATA.exec(dataUrl) ?? [];
  const folder = join(getDataDir(), "videos");
  const end = /webm/i.test(type) ? "webm" : "mp4";
  const path = join(folder, `${encodeURIComponent(taskId)}.${end}`);
  try {
    mkdirSync(folder, { recursive: true });
  } catch (error) {
    throw writeFailure(error);
  }
  await writePiecesAtomic(path, [Buffer.from(dataUrl.slice(start.length), "base64")]);
  return path;
}
