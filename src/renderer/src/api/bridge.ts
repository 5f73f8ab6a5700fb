import { BRAND } from "../../../shared/brand.ts";
import type { BridgeApi } from "../../../shared/contract.ts";

/** What a page opened outside the application says in place of its screens. */
export const NEEDS_APPLICATION = `这个页面要在${BRAND.nameZh}应用中使用，请启动${BRAND.nameZh}后在它的窗口里打开。`;

const desktopBridge = (globalThis as { api?: BridgeApi }).api;

export const hasDesktopBridge = desktopBridge !== undefined;

/** The one way to the core. */
export const api: BridgeApi = desktopBridge ?? bridgeWithoutCore();

/** Every operation fails with the sentence above; no push ever comes. */
function bridgeWithoutCore(): BridgeApi {
  const refuse = () => Promise.reject(new Error(NEEDS_APPLICATION));
  const subscribe = () => () => {};
  const operations = new Proxy({}, { get: () => refuse });
  const subscriptions = new Proxy({}, { get: () => subscribe });
  return new Proxy({} as BridgeApi, {
    get: (_, member) => (member === "on" ? subscriptions : operations),
  });
}
