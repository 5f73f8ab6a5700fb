import { messageOf } from "../../../../shared/messageOf.ts";
import { api } from "../../api/bridge.ts";
import { useUi } from "../../stores/ui/ui.ts";

/** Opens a web address in the system browser, and tells when that fails. */
export function openOutside(url: string): void {
  api.app.openExternal(url).catch((error) => {
    useUi.getState().toast(messageOf(error, "系统浏览器没有打开"), "error");
  });
}
