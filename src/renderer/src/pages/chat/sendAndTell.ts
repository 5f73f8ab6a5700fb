import { useRoute } from "../../shell/router.ts";
import { useSessions } from "../../stores/sessions/sessions.ts";
import { useUi } from "../../stores/ui/ui.ts";

/** Sends to the open session. A creator who has left the page by then hears that there is an answer. */
export async function sendAndTell(message: string): Promise<void> {
  const { activeId, send } = useSessions.getState();
  await send(message);
  const session = useSessions.getState().sessions.find(({ id }) => id === activeId);
  if (!session || useRoute.getState().page === "chat") return;
  const { error, stopped } = session.messages?.at(-1) ?? {};
  if (stopped) return;
  const { toast } = useUi.getState();
  if (error) toast(`「对话」没有得到回复：${error}`, "error");
  else toast("「对话」有了新回复", "success");
}
