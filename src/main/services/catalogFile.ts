import { join } from "node:path";
import { getDataDir } from "./dataFolder.ts";
import { toJson, writeFileAtomic } from "./files.ts";

export function catalogPath(name: string): string {
  return join(getDataDir(), name);
}

/** A catalog stays usable from memory when its file can't be written. */
export function writeCatalog(name: string, catalog: object): void {
  try {
    writeFileAtomic(catalogPath(name), toJson(catalog));
  } catch (error) {
    console.warn(`[catalog] ${name} 写入失败:`, error);
  }
}
