import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { useRoute } from "../../shell/router.ts";
import { useSessions } from "../../stores/sessions/sessions.ts";
import { say } from "../../stores/ui/said.ts";
import { useUi } from "../../stores/ui/ui.ts";

/**
 * Sends to the open session. A creator who can't see the answer, or has left the page by then, hears that
 * there is one.
 */
export async function sendAndTell(message: string, firstTry?: string): Promise<void> {
  const { activeId, send } = useSessions.getState();
  await send(message, firstTry);
  const session = useSessions.getState().sessions.find(({ id }) => id === activeId);
  if (!session) return;
  const { error, stopped } = session.messages?.at(-1) ?? {};
  const outcome = error ? `没有得到回复：${error}` : "有了新回复";
  if (useRoute.getState().page === "chat") say(stopped ? "回复已停止" : outcome);
  else if (!stopped) {
    const text = `「${PAGE_LABEL.chat}」${outcome}`;
    useUi.getState().toast(text, error ? "error" : "success");
  }
}
