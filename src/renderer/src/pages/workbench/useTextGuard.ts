import { useEffect } from "react";
import { guardRoute } from "../../shell/router.ts";
import { useChapterEditor } from "./chapterEditor.ts";

/** Nobody leaves the page, and no window closes, before the open chapter's text is on its way. */
export function useTextGuard(): void {
  useEffect(() => {
    const editor = useChapterEditor.getState;
    const release = guardRoute(({ page, params: [projectId, chapterId] }) => {
      const { dirty, projectId: openProject, selectedId, settle } = editor();
      const isStaying =
        page === "workbench" &&
        projectId === openProject &&
        (!chapterId || chapterId === selectedId);
      if (!dirty || isStaying) return true;
      return settle().then((isSaved) => {
        if (!isSaved) {
          history.replaceState(null, "", `#/workbench/${openProject}/${selectedId}`);
        }
        return isSaved;
      });
    });
    const sendPending = () => editor().sendPending();
    window.addEventListener("pagehide", sendPending);
    return () => {
      release();
      window.removeEventListener("pagehide", sendPending);
      editor().leave();
    };
  }, []);
}
