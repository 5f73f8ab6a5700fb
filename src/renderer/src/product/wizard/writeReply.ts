import { useRoute } from "../../shell/router.ts";
import { useUi } from "../../stores/ui/ui.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { appendProductOutput, type ProductOutputKind } from "../outputs.ts";

interface WantedReply {
  /** The chat session's title. */
  session: string;
  prompt: string;
  /** Of the wizard's `Briefs`. */
  source: string;
  /** Under what the reply lies among the recent outputs. */
  output: { kind: ProductOutputKind; title: string };
  onWritten?: () => void;
  /** Whether the wizard finds its parts in the reply. */
  isRead: (reply: string) => boolean;
  /** The toasts for a reply that it can't read, and for none. */
  unread: string;
  failed: string;
}

/** Has the model write, stores what it wrote and tells what went wrong; once for each run. */
export async function writeReply(run: SessionPromptHandle["run"], wanted: WantedReply) {
  const { page } = useRoute.getState();
  const { text, error } = await run(wanted.session, wanted.prompt, wanted.source);
  if (text) {
    appendProductOutput({ ...wanted.output, content: text });
    wanted.onWritten?.();
  }
  // Elsewhere the creator has been told already.
  if (useRoute.getState().page !== page) return;
  const { toast } = useUi.getState();
  if (text && !wanted.isRead(text)) toast(wanted.unread);
  else if (error) toast(wanted.failed, "error");
}
