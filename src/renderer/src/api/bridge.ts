import type { BridgeApi } from "../../../shared/contract.ts";

const desktopBridge = (globalThis as { api?: BridgeApi }).api;

export const hasDesktopBridge = desktopBridge !== undefined;

/** The one way to the core. No module may use it while it loads: see `connect`. */
export let api = desktopBridge as BridgeApi;

/** In a plain browser, where there is no core. */
export function answerWith(standIn: BridgeApi): void {
  api = standIn;
}
