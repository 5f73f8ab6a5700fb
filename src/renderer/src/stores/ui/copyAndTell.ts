import { copyText } from "../../browser/clipboard.ts";
import { useUi } from "./ui.ts";

/** Copies a text and tells how it went, with `done` when it did; answers whether it did. */
export async function copyAndTell(
  text: string,
  done: string,
  failed = "复制失败，请手动选择文本",
): Promise<boolean> {
  const isCopied = await copyText(text);
  useUi.getState().toast(isCopied ? done : failed, isCopied ? "success" : "error");
  return isCopied;
}
