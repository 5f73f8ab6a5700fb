import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

/** The downloads in a folder that are there whole: the engine takes their names with an empty file. */
export function downloads(folder: string, ending: string): string[] {
  return readdirSync(folder).filter(
    (name) => name.endsWith(ending) && statSync(join(folder, name)).size > 0,
  );
}
