import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import {
  chatPictureAddress,
  chatPictureIn,
  PICTURES,
  pictureFileIn,
  workPictureIn,
} from "../../shared/pictureAddresses.ts";
import { getDataDir, getProjectsDir } from "./dataFolder.ts";
import { removeWhenFree, writeInFolder } from "./files.ts";
import { readMediaFile } from "./mediaFile.ts";
import { runState } from "./runState.ts";

export interface Picture {
  /** Its media type. */
  type: string;
  body: Buffer;
  /** Where the body stands in a file that isn't sent whole. */
  part?: { start: number; size: number };
}

const TYPE = "[a-z\\d]+(?:[.+-][a-z\\d]+)*";
const DATA_URL = new RegExp(`^data:image/(${TYPE});base64,`, "i");
/** A fingerprint or an id, and the picture's type: neither can lead to another folder. */
const NAME = new RegExp(`^[\\da-f-]{32,36}\\.(${TYPE})$`);

/** By address: parts of pictures whose end isn't here yet. */
const state = runState(() => ({ arriving: new Map<string, Buffer[]>() }));

export function isPictureData(address: string): boolean {
  return DATA_URL.test(address);
}

/** Writes a draft's picture to a file of its own, once, and answers its address. Any other text stays. */
export function keepPicture(dataUrl: string): Promise<string> {
  return keepAt(dataUrl, (name) => PICTURES + name);
}

/** The same for a picture in a chat's reply. */
export function keepChatPicture(sessionId: string, dataUrl: string): Promise<string> {
  return keepAt(dataUrl, (name) => chatPictureAddress(sessionId, name));
}

async function keepAt(dataUrl: string, addressOf: (name: string) => string): Promise<string> {
  const picture = pictureIn(dataUrl);
  if (!picture) return dataUrl;
  const fingerprint = createHash("sha256").update(picture.body).digest("hex").slice(0, 32);
  const address = addressOf(`${fingerprint}.${picture.type.slice("image/".length)}`);
  const file = fileAt(address);
  if (!file) return dataUrl;
  if (!existsSync(file.path)) await writeInFolder(file.path, [picture.body]);
  return address;
}

/** Only a draft's: those of a work or a chat go with it. */
export async function removePicture(address: string): Promise<void> {
  const file = workPictureIn(address) || chatPictureIn(address) ? null : fileAt(address);
  // One that another program holds only takes up room.
  if (file) await rm(file.path, { force: true }).catch(() => {});
}

/** The page has given it the address, under which it shows already, and sends one part after the other. */
export async function keepWorkPicture(
  address: string,
  part: string,
  isLast: boolean,
): Promise<void> {
  const file = workPictureIn(address) && fileAt(address);
  if (!file) throw new Error("这个文件不是图片，没有存上。");
  const { arriving } = state();
  const parts = [...(arriving.get(address) ?? []), Buffer.from(part, "base64")];
  if (isLast) arriving.delete(address);
  else arriving.set(address, parts);
  if (isLast) await writeInFolder(file.path, parts);
}

export function hasWorkPictures(projectId: string): boolean {
  return existsSync(workFolder(projectId));
}

export function removeWorkPictures(projectId: string): Promise<void> {
  return removeWhenFree(workFolder(projectId));
}

export function removeChatPictures(sessionId: string): Promise<void> {
  return removeWhenFree(chatFolder(sessionId));
}

/**
 * What the window finds at an address that begins with `PICTURES`; null when it names no picture. Of a
 * file of the creator's it gets the part that `range` asks for.
 */
export async function readPicture(address: string, range?: string): Promise<Picture | null> {
  const place = pictureFileIn(address);
  if (place) return readMediaFile(place, range);
  const file = fileAt(address);
  const body = file && (await readFile(file.path).catch(() => null));
  return body ? { type: file.type, body } : null;
}

function pictureIn(dataUrl: string): Picture | null {
  const [start, type] = DATA_URL.exec(dataUrl) ?? [];
  if (!start || !type) return null;
  const body = Buffer.from(dataUrl.slice(start.length), "base64");
  return { type: `image/${type.toLowerCase()}`, body };
}

function fileAt(address: string): { path: string; type: string } | null {
  const place = placeIn(address);
  const [, type] = NAME.exec(place?.name ?? "") ?? [];
  return place && type ? { path: join(place.folder, place.name), type: `image/${type}` } : null;
}

function placeIn(address: string): { folder: string; name: string } | null {
  const ofWork = workPictureIn(address);
  if (ofWork) {
    const { projectId, name } = ofWork;
    return /[/\\]/.test(projectId) ? null : { folder: workFolder(projectId), name };
  }
  const ofChat = chatPictureIn(address);
  if (ofChat) return { folder: chatFolder(ofChat.sessionId), name: ofChat.name };
  if (!address.startsWith(PICTURES)) return null;
  return { folder: draftsFolder(), name: address.slice(PICTURES.length) };
}

function draftsFolder(): string {
  return join(getDataDir(), "pictures");
}

function chatFolder(sessionId: string): string {
  return join(getDataDir(), "chats", `${encodeURIComponent(sessionId)}.pictures`);
}

/** Beside the work's own file. */
function workFolder(projectId: string): string {
  return join(getProjectsDir(), `${projectId}.pictures`);
}
