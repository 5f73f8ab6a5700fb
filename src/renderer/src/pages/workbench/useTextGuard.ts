import { useEffect } from "react";
import { PAGE_LEAVES } from "../../../../bridge/leaving.ts";
import { guardRoute } from "../../shell/router.ts";
import { useChapterEditor } from "./chapterEditor.ts";

/** Nobody leaves the page, and no window closes, before the open chapter's text is on its way. */
export function useTextGuard(): void {
  useEffect(() => {
    const editor = useChapterEditor.getState;
    const release = guardRoute(({ page, params: [projectId, chapterId] }) => {
      const { dirty, projectId: openProject, selectedId, settle, open } = editor();
      const isStaying =
        page === "workbench" &&
        projectId === openProject &&
        (!chapterId || chapterId === selectedId);
      // Whoever was about to leave has come back.
      if (isStaying) open(selectedId);
      if (!dirty || isStaying) return true;
      return settle().then((isSettled) => {
        if (!isSettled) {
          history.replaceState(null, "", `#/workbench/${openProject}/${selectedId}`);
        }
        return isSettled;
      });
    });
    const sendUnsaved = () => void editor().flush();
    const askIfUnsaved = (event: BeforeUnloadEvent) => {
      const { dirty, saveFailed } = editor();
      if (dirty && saveFailed) event.preventDefault();
    };
    window.addEventListener(PAGE_LEAVES, sendUnsaved);
    window.addEventListener("beforeunload", askIfUnsaved);
    return () => {
      release();
      window.removeEventListener(PAGE_LEAVES, sendUnsaved);
      window.removeEventListener("beforeunload", askIfUnsaved);
      editor().leave();
    };
  }, []);
}
