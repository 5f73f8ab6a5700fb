import { existsSync } from "node:fs";
import { join, win32 } from "node:path";
import { getDataDir } from "../../base/dataFolder.ts";
import { writeInFolder } from "../../base/files.ts";

const VIDEO_DATA = /^data:([^,]*);base64,/i;

export function isVideoData(address: string): boolean {
  return VIDEO_DATA.test(address);
}

const pathOf = (name: string) => join(getDataDir(), "videos", name);

/** Writes a video that came as text to a file of its own and answers its path. */
export async function keepVideo(taskId: string, dataUrl: string): Promise<string> {
  const [start = "", type = ""] = VIDEO_DATA.exec(dataUrl) ?? [];
  const end = /webm/i.test(type) ? "webm" : "mp4";
  const path = pathOf(`${encodeURIComponent(taskId)}.${end}`);
  await writeInFolder(path, [Buffer.from(dataUrl.slice(start.length), "base64")]);
  return path;
}

/** Where the file of this path is now, if it is a video that was written here. */
export function videoFileAt(path: string): string {
  // The data may come from a computer with another system.
  const here = pathOf(win32.basename(path));
  return existsSync(here) && !existsSync(path) ? here : path;
}
