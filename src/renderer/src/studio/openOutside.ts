import { isWebAddress } from "../../../shared/isWebAddress.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { api } from "../api/bridge.ts";
import { useUi } from "../stores/ui/ui.ts";

/**
 * Opens a web address in the system browser, and tells when that fails: with `failed`, or the failure's
 * own sentence. Anything else opens nothing.
 */
export function openOutside(address: string, failed?: string): void {
  if (!isWebAddress(address)) return;
  // The core opens only schemes in small letters, as an address has them once it is read.
  api.app.openExternal(new URL(address).href).catch((error) => {
    useUi.getState().toast(failed ?? messageOf(error, "系统浏览器没有打开"), "error");
  });
}
