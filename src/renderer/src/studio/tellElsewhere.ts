import { PAGE_LABEL } from "../shell/pageLabels.ts";
import { useRoute } from "../shell/router.ts";
import { useUi } from "../stores/ui/ui.ts";
import type { SessionPromptResult } from "./promptRun.ts";

/**
 * Awaits the reply to a page's prompt. The page shows by itself what became of it; a creator who has
 * left the page by then is told.
 */
export async function tellElsewhere(
  title: string,
  running: Promise<SessionPromptResult>,
): Promise<SessionPromptResult> {
  const { page } = useRoute.getState();
  const result = await running;
  if (useRoute.getState().page === page) return result;
  const { toast } = useUi.getState();
  if (result.error) toast(`「${title}」生成失败：${result.error}`, "error");
  else if (result.text !== null) {
    toast(`「${title}」已生成，可回到「${PAGE_LABEL[page]}」查看`, "success");
  }
  return result;
}
