import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { useRoute } from "../../shell/router.ts";
import { useSessions } from "../../stores/sessions/sessions.ts";
import { useUi } from "../../stores/ui/ui.ts";

/** Sends to the open session. A creator who has left the page by then hears that there is an answer. */
export async function sendAndTell(message: string, firstTry?: string): Promise<void> {
  const { activeId, send } = useSessions.getState();
  await send(message, firstTry);
  const session = useSessions.getState().sessions.find(({ id }) => id === activeId);
  if (!session || useRoute.getState().page === "chat") return;
  const { error, stopped } = session.messages?.at(-1) ?? {};
  if (stopped) return;
  const { toast } = useUi.getState();
  if (error) toast(`「${PAGE_LABEL.chat}」没有得到回复：${error}`, "error");
  else toast(`「${PAGE_LABEL.chat}」有了新回复`, "success");
}
