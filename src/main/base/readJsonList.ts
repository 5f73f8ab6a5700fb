import { readFile } from "node:fs/promises";
import { setImmediate as nextTurn } from "node:timers/promises";
import { frozen } from "../../shared/frozen.ts";

/** Parsed in moments. */
const PIECE_BYTES = 512 * 1024;
/** Between two entries, and nowhere else: a text in JSON holds no line break. */
const BETWEEN = "\n  },\n  {";

/**
 * A long list of records as `jsonPieces` writes it, frozen: other calls are answered while it is read.
 * Null for any other file.
 */
export async function readJsonList(path: string): Promise<unknown[] | null> {
  try {
    const bytes = await readFile(path);
    const entries: unknown[] = [];
    for (let start = 0, end: number; start < bytes.length; start = end) {
      const cut = bytes.indexOf(BETWEEN, start + PIECE_BYTES);
      end = cut < 0 ? bytes.length : cut + BETWEEN.indexOf(",");
      // Each piece but the first begins with the comma behind the one before.
      const piece = bytes.toString("utf8", start === 0 ? 0 : start + 1, end);
      const list = JSON.parse(`${start === 0 ? "" : "["}${piece}${cut < 0 ? "" : "]"}`);
      if (!Array.isArray(list)) return null;
      for (const entry of list) entries.push(frozen(entry));
      await nextTurn();
    }
    return entries;
  } catch {
    // Whoever reads the whole file next finds out what is wrong with it.
    return null;
  }
}
