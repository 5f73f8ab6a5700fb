import {
  PICTURES,
  pictureFileAddress,
  workPictureAddress,
} from "../../../shared/pictureAddresses.ts";
import { api, pictureAt } from "../api/bridge.ts";
import { readFileAsDataUrl } from "../browser/readFileAsDataUrl.ts";
import { askUntilAnswered } from "../stores/projects/leaving.ts";

/** What shows a picture that was uploaded since the start: its file may still be on its way. */
const uploaded = new Map<string, string>();

/** Any file: its address serves until the application ends. */
export function addressUntilEnd(file: File): string {
  return URL.createObjectURL(file);
}

/** The address counts at once and for good; `stored` settles when the disk has the picture. */
export function keepPicture(
  projectId: string,
  file: File,
): { address: string; stored: Promise<void> } {
  const type = file.type.toLowerCase().slice("image/".length);
  const address = workPictureAddress(projectId, `${crypto.randomUUID()}.${type}`);
  uploaded.set(address, addressUntilEnd(file));
  return { address, stored: askUntilAnswered(send(address, file)) };
}

/** Base64 takes three bytes at a time. */
const PART_LENGTH = 3 * 2 ** 16;

async function send(address: string, file: File): Promise<void> {
  for (let start = 0; start === 0 || start < file.size; start += PART_LENGTH) {
    const end = start + PART_LENGTH;
    const dataUrl = await readFileAsDataUrl(file.slice(start, end));
    const part = dataUrl.slice(dataUrl.indexOf(",") + 1);
    await api.projects.keepPicture(address, part, end >= file.size);
  }
}

const ON_THIS_COMPUTER = /^(?:"|file:|[\\/]|[a-z]:[\\/])/i;

/** Where the window gets what a card's address names. The core reads files, and only media. */
export function sourceOf(address: string): string {
  if (address.startsWith(PICTURES)) return uploaded.get(address) ?? pictureAt(address);
  return ON_THIS_COMPUTER.test(address) ? pictureFileAddress(address) : address;
}
