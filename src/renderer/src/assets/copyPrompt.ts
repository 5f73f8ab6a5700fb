import { copyText } from "../browser/clipboard.ts";
import { useUi } from "../stores/ui/ui.ts";

/** Tells how it went; `label` names what the prompt is of. */
export async function copyPrompt(prompt: string, label: string): Promise<void> {
  const isCopied = await copyText(prompt);
  const { toast } = useUi.getState();
  if (isCopied) toast(`${label}提示词已复制`, "success");
  else toast("复制失败，请手动选择文本", "error");
}
