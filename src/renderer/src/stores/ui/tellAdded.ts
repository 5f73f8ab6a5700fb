import { hasDesktopBridge } from "../../api/bridge.ts";
import { useUi } from "./ui.ts";

/** Tells that something new is stored. The demo takes connectors and accounts without keeping them. */
export function tellAdded(done: string): void {
  const { toast } = useUi.getState();
  if (hasDesktopBridge) toast(done, "success");
  else toast("浏览器预览不保存这项配置，请在桌面端使用", "info");
}
