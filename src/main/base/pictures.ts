import { createHash } from "node:crypto";
import { existsSync, mkdirSync } from "node:fs";
import { readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import { getDataDir } from "./dataFolder.ts";
import { writePiecesAtomic } from "./files.ts";

/** Where the window finds the creator's pictures, on its own origin. */
export const PICTURES = "/pictures/";

const TYPE = "[a-z\\d]+(?:[.+-][a-z\\d]+)*";
const DATA_URL = new RegExp(`^data:image/(${TYPE});base64,`, "i");
/** The fingerprint of the picture and its type: neither can lead to another folder. */
const NAME = new RegExp(`^[\\da-f]{32}\\.(${TYPE})$`);

export function isPictureData(address: string): boolean {
  return DATA_URL.test(address);
}

/** Writes a picture to a file of its own, once, and answers its address. Any other text stays as it is. */
export async function keepPicture(dataUrl: string): Promise<string> {
  const [start, type] = DATA_URL.exec(dataUrl) ?? [];
  if (!start || !type) return dataUrl;
  const picture = Buffer.from(dataUrl.slice(start.length), "base64");
  const fingerprint = createHash("sha256").update(picture).digest("hex").slice(0, 32);
  const name = `${fingerprint}.${type.toLowerCase()}`;
  const path = join(picturesFolder(), name);
  if (!existsSync(path)) {
    mkdirSync(picturesFolder(), { recursive: true });
    await writePiecesAtomic(path, [picture]);
  }
  return PICTURES + name;
}

/** Null for an address that names no picture. */
export async function readPicture(address: string): Promise<{ type: string; body: Buffer } | null> {
  const name = nameIn(address);
  const body = name && (await readFile(join(picturesFolder(), name)).catch(() => null));
  return body ? { type: `image/${name.slice(name.indexOf(".") + 1)}`, body } : null;
}

export async function removePicture(address: string): Promise<void> {
  const name = nameIn(address);
  // One that another program holds only takes up room.
  if (name) await rm(join(picturesFolder(), name), { force: true }).catch(() => {});
}

function nameIn(address: string): string | null {
  const name = address.startsWith(PICTURES) ? address.slice(PICTURES.length) : "";
  return NAME.test(name) ? name : null;
}

function picturesFolder(): string {
  return join(getDataDir(), "pictures");
}
