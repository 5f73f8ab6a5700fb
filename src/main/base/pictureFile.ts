import { readFile, stat } from "node:fs/promises";
import { extname, isAbsolute } from "node:path";
import { fileURLToPath } from "node:url";
import type { Picture } from "./pictures.ts";

/** What the window can draw. */
const TYPES: Record<string, string> = {
  ".png": "image/png",
  ".apng": "image/apng",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".jfif": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".avif": "image/avif",
  ".bmp": "image/bmp",
  ".svg": "image/svg+xml",
  ".ico": "image/x-icon",
};
const LARGEST = 100 * 2 ** 20;

/** A picture that the creator names by its path or file address; nothing else on the computer is read. */
export async function readPictureFile(place: string): Promise<Picture | null> {
  const path = localPath(place);
  const type = TYPES[extname(path ?? "").toLowerCase()];
  if (!path || !type) return null;
  try {
    const file = await stat(path);
    // A pipe or a device would never end.
    if (!file.isFile() || file.size > LARGEST) return null;
    return { type, body: await readFile(path) };
  } catch {
    return null;
  }
}

/** Null for what leads to another computer, which would learn the user's name and more. */
function localPath(place: string): string | null {
  // The file managers of Windows copy paths with their quotes.
  const typed = place.trim().replace(/^"(.*)"$/, "$1");
  const path = /^file:/i.test(typed) ? pathIn(typed) : typed;
  return isAbsolute(path) && !/^[\\/]{2}/.test(path) ? path : null;
}

/** Nothing for an address that names a server or no file at all. */
function pathIn(address: string): string {
  try {
    return fileURLToPath(address);
  } catch {
    return "";
  }
}
