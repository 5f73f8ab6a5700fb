import { open, readFile, stat } from "node:fs/promises";
import { isAbsolute } from "node:path";
import { fileURLToPath } from "node:url";
import { mediaTypeOf } from "../../shared/mediaTypes.ts";
import type { Picture } from "./pictures.ts";

const LARGEST_WHOLE = 100 * 2 ** 20;
/** A film comes in such parts: the engine asks for the next one by itself. */
const LARGEST_PART = 2 ** 20;

/**
 * A picture, a film or a sound that the creator names by its path or file address; nothing else on the
 * computer is read. `range`, as a request's header has it, asks for a part.
 */
export async function readMediaFile(place: string, range = ""): Promise<Picture | null> {
  const path = localPath(place);
  const type = path && mediaTypeOf(path);
  if (!path || !type) return null;
  try {
    const file = await stat(path);
    // A pipe or a device would never end.
    if (!file.isFile()) return null;
    const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? [];
    const start = Number(first);
    if (start < file.size) {
      const end = Math.min(last ? Number(last) + 1 : file.size, start + LARGEST_PART, file.size);
      return { type, body: await readPart(path, start, end), part: { start, size: file.size } };
    }
    return file.size > LARGEST_WHOLE ? null : { type, body: await readFile(path) };
  } catch {
    return null;
  }
}

async function readPart(path: string, start: number, end: number): Promise<Buffer> {
  const file = await open(path);
  try {
    const length = end - start;
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, start);
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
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
