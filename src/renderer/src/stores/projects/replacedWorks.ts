import { api } from "../../api/bridge.ts";
import { readTypedAgain } from "../typed/typedPlaces.ts";
import { useProjects } from "./projects.ts";

/** A file that was synced a little later is there before anybody types over what it replaces. */
const LOOK_EVERY_MS = 5000;

const listeners = new Set<(projectId: string) => void>();

/** Tells of every work that another program has written, such as one that syncs two computers. */
export function onWorkReplaced(listener: (projectId: string) => void): void {
  listeners.add(listener);
}

/** Shows what another program writes while the window is open, until the function returned is called. */
export function followReplaced(): () => void {
  let isLooking = false;
  const look = async () => {
    if (isLooking) return;
    isLooking = true;
    await Promise.allSettled([api.app.lookAgain(), readTypedAgain()]);
    isLooking = false;
  };
  window.addEventListener("focus", look);
  const timer = setInterval(() => {
    if (document.hasFocus()) void look();
  }, LOOK_EVERY_MS);
  const stop = api.on.changedElsewhere((projectId) => {
    if (projectId === null) return;
    const { details, loadBriefs, loadDetail } = useProjects.getState();
    void loadBriefs();
    if (details[projectId]) void loadDetail(projectId, true);
    for (const tell of listeners) tell(projectId);
  });
  return () => {
    window.removeEventListener("focus", look);
    clearInterval(timer);
    stop();
  };
}
