import { useEffect, useState } from "react";
import { replaceRoute, useRoute } from "../../shell/router.ts";
import { useSessions } from "../../stores/sessions/sessions.ts";

/**
 * Ties the selected session to the one that the address names. The address leads only once after it
 * was entered: from then on it follows the selection.
 */
export function RouteSyncEffect({
  activeId,
  isListFresh,
}: {
  activeId: string | null;
  isListFresh: boolean;
}) {
  const named = useRoute(({ params }) => params[0]);
  const isListed = useSessions(({ sessions }) => sessions.some(({ id }) => id === named));
  const select = useSessions((state) => state.select);
  /** The id in the address that was selected, or dropped because no session has it. */
  const [settled, setSettled] = useState<string>();

  useEffect(() => {
    if (named && named !== settled) {
      if (isListed && named !== activeId) select(named);
      if (isListed || isListFresh) setSettled(named);
    } else if (activeId && activeId !== named) {
      setSettled(activeId);
      replaceRoute(`chat/${activeId}`);
    }
  }, [named, settled, isListed, isListFresh, activeId, select]);

  return null;
}
