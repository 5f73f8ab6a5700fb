import { workPictureAddress } from "../../../../shared/pictureAddresses.ts";
import { readJson, removeStored, writeJson } from "./storage.ts";

/** Each has a place of its own: a large one takes no text's room. */
const keyOf = (address: string) => `tm.${address}`;

export function keepPicture(address: string, dataUrl: string): void {
  writeJson(keyOf(address), dataUrl);
}

/** What shows the picture. */
export const pictureAt = (address: string) => readJson(keyOf(address), address);

export const removePicture = (address: string) => removeStored(keyOf(address));

export const removePicturesOf = (projectId: string) => removePicture(workPictureAddress(projectId));
