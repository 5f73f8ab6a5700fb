import { copyText } from "../../../../browser/clipboard.ts";
import { useToast } from "../../../../stores/ui/ui.ts";

/** Copies a text and tells how it went, with `done` when it did. */
export function useCopy(): (text: string, done: string) => Promise<void> {
  const toast = useToast();
  return async (text, done) => {
    if (await copyText(text)) toast(done, "success");
    else toast("复制失败，请手动选择文本", "error");
  };
}
