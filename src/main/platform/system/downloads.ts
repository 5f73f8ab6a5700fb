import { existsSync, readFileSync } from "node:fs";
import { homedir } from "node:os";
import { join, parse } from "node:path";

/** A path that is free in the folder for downloads. */
export function freeDownload(fileName: string): string {
  const folder = downloadsFolder();
  const { name, ext } = parse(fileName);
  let path = join(folder, fileName);
  for (let n = 1; existsSync(path); n += 1) path = join(folder, `${name} (${n})${ext}`);
  return path;
}

function downloadsFolder(): string {
  return [linuxDownloads(), join(homedir(), "Downloads")].find(existsSync) ?? homedir();
}

/** A Linux desktop names it in the user's language. */
function linuxDownloads(): string {
  const settings = process.env.XDG_CONFIG_HOME || join(homedir(), ".config");
  try {
    const text = readFileSync(join(settings, "user-dirs.dirs"), "utf8");
    const folder = /^XDG_DOWNLOAD_DIR="(.+)"$/m.exec(text)?.[1] ?? "";
    return folder.replace(/^\$HOME/, homedir);
  } catch {
    return "";
  }
}
