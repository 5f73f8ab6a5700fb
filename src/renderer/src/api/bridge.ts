import type { BridgeApi } from "../../../shared/contract.ts";

const desktopBridge = (globalThis as { api?: BridgeApi }).api;

export const hasDesktopBridge = desktopBridge !== undefined;

/** The one way to the core. No module may use it while it loads: see `connect`. */
export let api = desktopBridge as BridgeApi;

/** What shows a picture that the program keeps: its own address, but in a plain browser. */
export let pictureAt = (address: string): string => address;

/** In a plain browser, where there is no core. */
export function answerWith(standIn: BridgeApi, pictures: typeof pictureAt): void {
  api = standIn;
  pictureAt = pictures;
}
