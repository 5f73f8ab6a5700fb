import { PAGE_LABEL } from "../shell/pageLabels.ts";
import { useRoute } from "../shell/router.ts";
import { say } from "../stores/ui/said.ts";
import { useUi } from "../stores/ui/ui.ts";
import type { SessionPromptResult } from "./promptRun.ts";

const GAVE_WAY = {
  this: `写了一半的这一稿留在「${PAGE_LABEL.chat}」里`,
  earlier: `上一稿没有写完，留在「${PAGE_LABEL.chat}」里`,
};

/**
 * Awaits the reply to a page's prompt. The page shows by itself what became of it; a creator who can't see
 * it, or has left the page by then, is told. `written` is for the ear alone: empty where a toast tells it.
 */
export async function tellReply(
  title: string,
  running: Promise<SessionPromptResult>,
  written = `「${title}」已生成`,
): Promise<SessionPromptResult> {
  const { page } = useRoute.getState();
  say(`「${title}」正在生成`);
  const result = await running;
  const isHere = useRoute.getState().page === page;
  const { toast } = useUi.getState();
  if (result.gaveWay) toast(GAVE_WAY[result.gaveWay]);
  if (result.error) {
    // The page's own failures are alerts.
    if (!isHere) toast(`「${title}」生成失败：${result.error}`, "error");
  } else if (result.text !== null) {
    const back = title === PAGE_LABEL[page] ? "回去" : `回到「${PAGE_LABEL[page]}」`;
    if (!isHere) toast(`「${title}」已生成，可${back}查看`, "success");
    else if (written) say(written);
  }
  return result;
}
