import { readStored, writeStored } from "../../../browser/uiStorage.ts";

const DEFAULT_KEY = "iw.imageApi.default";

/** In place of a provider's id: the maker's gateway is the default image channel. */
export const GATEWAY = "gateway";

export function readDefaultChannel(): string {
  return readStored(DEFAULT_KEY) || GATEWAY;
}

export function writeDefaultChannel(id: string): void {
  writeStored(DEFAULT_KEY, id);
}
