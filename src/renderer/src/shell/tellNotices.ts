import { api } from "../api/bridge.ts";
import { askBeforeLeaving } from "../stores/projects/leaving.ts";
import { useSessions } from "../stores/sessions/sessions.ts";
import { useSettings } from "../stores/settings/settings.ts";
import { useUi } from "../stores/ui/ui.ts";

/** There is something to read and perhaps to do. */
const LASTS_MS = 15_000;
/** Several together cover a part of the page. */
const READ = { label: "知道了", press() {} };

let isUnwritten = false;

async function tell(): Promise<void> {
  isUnwritten = await api.app.isUnwritten();
  const sentences = await api.app.notices();
  if (sentences.length === 0) return;
  for (const sentence of sentences) {
    const isShown = useUi.getState().toasts.some(({ text }) => text === sentence);
    if (isShown) continue;
    useUi.getState().toast(sentence, "info", { action: READ, lasts: LASTS_MS });
  }
  // A file that was held by another program may have been read since.
  await Promise.all([useSettings.getState().load(), useSessions.getState().load()]);
}

/**
 * Shows what the core has to say beside any operation, also from before the window opened. As long as the
 * disk lacks something of the creator's, a window that closes asks first.
 */
export function tellNotices(): () => void {
  void tell();
  const stops = [api.on.noticesWaiting(() => void tell()), askBeforeLeaving(() => isUnwritten)];
  return () => {
    for (const stop of stops) stop();
  };
}
